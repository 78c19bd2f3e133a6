import { normalizeSectionLabel, parseSectionLabel } from '@shared/song/sectionLabels';
import type { GroupV3 } from '@shared/timeline/group';
import type { Slides } from '@shared/timeline/queries';
import { selectLiveCard } from '@/stores/timeline/view/liveCard';
import type { UnifiedState } from '@/stores/unifiedState';
import { groupIdOfKey, parseSlideKey, parseTitleKey } from '@/utils/timeline/navigation/keys';

type ServiceState = Pick<UnifiedState, 'timeline' | 'navigation' | 'live'>;

function ifInService({ timeline }: ServiceState, id: string | null | undefined): string | null {
  return id && timeline.timelineOrder.includes(id) ? id : null;
}

/** The top-level item that is cued, else the one that the cursor is on. */
export function cuedItemId(state: ServiceState): string | null {
  const { cuedItemId: cuedId, currentKey: key } = state.navigation;
  if (ifInService(state, cuedId)) return cuedId;
  return key && ifInService(state, groupIdOfKey(key) ?? parseTitleKey(key) ?? parseSlideKey(key));
}

/** The top-level item that holds the slide on air. */
function liveItemId(state: ServiceState): string | null {
  const slide = selectLiveCard(state);
  return ifInService(state, slide?.parentId ?? slide?.id);
}

export function currentLiveItemId(state: ServiceState): string | null {
  return cuedItemId(state) ?? liveItemId(state);
}

/** The slide on which a section next begins after the live one, wrapping round to its first beginning. */
export function nextSectionStart(
  song: GroupV3,
  slides: Slides,
  name: string,
  liveId?: string,
): string | undefined {
  const wanted = parseSectionLabel(name);
  if (!wanted.section) return undefined;

  const labels = song.childIds.map((id) => parseSectionLabel(slides.get(id)?.metadata?.sectionLabel));
  const starts = labels.flatMap(({ section, sectionNumber }, position) => {
    const before = labels[position - 1];
    const begins = section !== before?.section || sectionNumber !== before?.sectionNumber;

    // "Verse" is any verse, and a verse without a number is the first.
    const hasWantedNumber =
      wanted.sectionNumber === undefined || wanted.sectionNumber === (sectionNumber ?? 1);
    return begins && section === wanted.section && hasWantedNumber ? [position] : [];
  });

  const livePosition = song.childIds.indexOf(liveId ?? '');
  return song.childIds[starts.find((position) => position > livePosition) ?? starts[0] ?? -1];
}

/** The slide on air as the service holds it, with its group and the section of a song that it belongs to. */
export function livePlace(state: ServiceState) {
  const itemId = liveItemId(state);
  const slide = selectLiveCard(state);
  if (!itemId || !slide) return null;

  const group = state.timeline.groups.get(itemId);
  const section = group?.kind === 'SONG' ? normalizeSectionLabel(slide.metadata?.sectionLabel) : null;
  return { itemId, slide, group, section };
}
