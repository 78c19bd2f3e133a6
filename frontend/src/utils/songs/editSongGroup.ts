import { sameValue } from '@shared/song/merge/threeWay';
import type { GroupV3 } from '@shared/timeline/group';
import type { SlideV3 } from '@shared/timeline/slide';
import { matchEditedTexts } from './matchEditedTexts';

/** A song as a group with its slides, the title first. */
export interface SongInService {
  group: GroupV3;
  children: readonly SlideV3[];
}

const textOf = (slide: SlideV3) => slide.content ?? '';

const payloadsOf = (slides: readonly SlideV3[]) => slides.map((slide) => slide.payload);

function haveSameWords(a: readonly SlideV3[], b: readonly SlideV3[]): boolean {
  const wordsOf = (slides: readonly SlideV3[]) => slides.map((slide) => [slide.kind, textOf(slide)]);
  return sameValue(wordsOf(a), wordsOf(b));
}

/**
 * Brings an edit of the library's song, given as it was built before and after, into a group of the service. Slides
 * that were only corrected keep their id and their own design. Nothing when there is nothing to change.
 */
export function editSongGroup(
  { group, children }: SongInService,
  before: SongInService,
  after: SongInService,
): SongInService | 'changed in the service' | undefined {
  if (sameValue(payloadsOf(before.children), payloadsOf(after.children))) return undefined;
  if (!haveSameWords(children, before.children))
    return haveSameWords(children, after.children) ? undefined : 'changed in the service';

  const origins = matchEditedTexts(before.children.map(textOf), after.children.map(textOf));
  const edited = after.children.map((slide, position) => {
    const origin = origins[position] ?? -1;
    const kept = children[origin];
    if (kept && sameValue(before.children[origin]?.payload, slide.payload)) return kept;

    const { id, presetId } = kept ?? slide;
    return { ...slide, id, presetId, parentId: group.id };
  });

  return {
    group: {
      ...group,
      title: group.title === before.group.title ? after.group.title : group.title,
      songMetadata: after.group.songMetadata,
      childIds: edited.map((slide) => slide.id),
    },
    children: edited,
  };
}
