import type { PlanItemRow } from '@shared/serviceLedger/planItem';
import type { GroupV3 } from '@shared/timeline/group';
import { isGroup, type TimelineItem } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
import { isScriptureKind, isSongKind, isSongTitleSlide } from '@shared/timeline/slideKinds';
import type { TimelineV3 } from '@shared/timeline/timeline';

/** A song or a Bible passage of the service: what its checklist ticks off. */
export interface PlanItem extends Pick<PlanItemRow, 'itemId' | 'groupId' | 'sectionScope'> {
  kind: 'song' | 'speech';
}

export const isLyricSlide = (slide: SlideV3) => isSongKind(slide.kind) && !isSongTitleSlide(slide);

export function planItemOf(item: TimelineItem, slides: TimelineV3['slides']): PlanItem | null {
  const members = isGroup(item) ? item.childIds.flatMap((id) => slides.get(id) ?? []) : [item];
  const lyrics = members.find(isLyricSlide);
  const isSong = isGroup(item) ? item.kind === 'SONG' : lyrics !== undefined;
  const isSpeech =
    members.some(({ kind }) => isScriptureKind(kind)) || (isGroup(item) && item.kind === 'SCRIPTURE');
  if (!isSong && !isSpeech) return null;

  return {
    kind: isSong ? 'song' : 'speech',
    itemId: item.id,
    groupId: isGroup(item) ? item.id : null,
    sectionScope: (isSong && lyrics?.metadata?.sectionLabel) || null,
  };
}

/** The slides of a group by which it is ticked off. A slide that stands alone has none. */
export function tickedIdsOf(group: GroupV3 | undefined, slides: TimelineV3['slides']): string[] | null {
  return group?.childIds.filter((id) => slides.has(id)) ?? null;
}

/** What the ledger holds of an item, or a fresh row for one that it does not know. */
export function ledgerRowOf(
  { itemId, groupId, sectionScope }: PlanItem,
  known: PlanItemRow | undefined,
): PlanItemRow {
  if (known?.groupId === groupId) return { ...known, sectionScope };

  return {
    itemId,
    groupId,
    sectionScope,
    state: 'PENDING',
    firstActiveWallMs: null,
    lastActiveWallMs: null,
    coverage: null,
  };
}
