import type { LiveSlide } from '@shared/frames/liveSlide';
import { plainTextOf } from '@shared/presets/emphasis';
import { getGroupChildren } from '@shared/timeline/queries';
import { isScriptureKind, isSongKind, isSongTitleSlide } from '@shared/timeline/slideKinds';
import type { TimelineV3 } from '@shared/timeline/timeline';

export interface CheckMaterial {
  /** The lyrics and verses that no post may repeat. */
  texts: string[];
  /** The group whose words are all among the texts, slides that never air included. */
  wholeSongGroupId: string | null;
  /** There should be words, and there are none. A song that has only a title is none to know again. */
  unchecked: boolean;
}

/** The words of one airing. The first from a group brings the whole group's, since a song is sung beyond its slides. */
export function collectCheckMaterial(
  slide: LiveSlide,
  { slides, groups }: Pick<TimelineV3, 'slides' | 'groups'>,
  capturedGroupIds: ReadonlySet<string>,
): CheckMaterial {
  if (!isSongKind(slide.kind) && !isScriptureKind(slide.kind)) {
    return { texts: [], wholeSongGroupId: null, unchecked: false };
  }

  const { parentId } = slide;
  const wasCaptured = parentId !== undefined && capturedGroupIds.has(parentId);
  const ownWords = wordsOf(slide);
  const groupWords =
    parentId && !wasCaptured
      ? getGroupChildren(parentId, groups, slides).map(wordsOf).filter(Boolean).join('\n')
      : '';

  return {
    texts: [ownWords, groupWords].filter(Boolean),
    wholeSongGroupId: (groupWords && parentId) || null,
    unchecked: !ownWords && !groupWords && !wasCaptured && !isSongTitleSlide(slide),
  };
}

/** The lyrics or the verse that a slide shows. A title is neither. */
export function wordsOf(slide: LiveSlide): string {
  if (!(isSongKind(slide.kind) || isScriptureKind(slide.kind)) || isSongTitleSlide(slide)) return '';
  return plainTextOf(slide.content ?? '').trim();
}
