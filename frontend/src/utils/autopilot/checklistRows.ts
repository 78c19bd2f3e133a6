import { formatReference } from '@shared/bible/passage';
import type { LedgerAddition, LedgerAdditionRow } from '@shared/serviceLedger/addition';
import type { PlanItemRow } from '@shared/serviceLedger/planItem';
import { isScriptureKind } from '@shared/timeline/slideKinds';
import type { TimelineV3 } from '@shared/timeline/timeline';
import {
  makeScriptureRef,
  parseSlideScriptureRef,
  scriptureRefsMatch,
  type VerseRange,
} from './scriptureRefs';
import { additionIdOf, type VerseHistory, type VerseHistoryEntry } from './verses/verseHistory';

export type ChecklistRow =
  | { kind: 'item'; key: string }
  /** A verse outside the plan. */
  | { kind: 'heard'; key: string; entry: VerseHistoryEntry }
  /** One that was heard before the program last stopped. */
  | { kind: 'restoredAddition'; key: string; reference: string; heardAt: number };

interface ChecklistSources {
  timeline: TimelineV3;
  ledgerRows: ReadonlyMap<string, PlanItemRow>;
  history: VerseHistory;
  /** The verse that waits for the operator's answer. It is listed even when the service holds it. */
  promptedId?: string;
  additions: readonly LedgerAdditionRow[];
}

interface Addition {
  wallMs: number;
  row: ChecklistRow;
}

/** The service in its order, with each verse that was heard after the item during which it was. */
export function buildChecklistRows(sources: ChecklistSources): ChecklistRow[] {
  const { timeline, ledgerRows } = sources;
  const itemIds = timeline.timelineOrder.filter((id) => timeline.groups.has(id) || timeline.slides.has(id));

  const additions = [...heardRows(sources), ...restoredRows(sources)].sort((a, b) => a.wallMs - b.wallMs);
  const rowsByItem = Map.groupBy(additions, ({ wallMs }) => itemBegunBefore(wallMs, itemIds, ledgerRows));
  const rowsAfter = (itemId?: string) => (rowsByItem.get(itemId) ?? []).map(({ row }) => row);

  return [
    ...rowsAfter(undefined),
    ...itemIds.flatMap((key): ChecklistRow[] => [{ kind: 'item', key }, ...rowsAfter(key)]),
  ];
}

function heardRows({ history, promptedId, timeline }: ChecklistSources): Addition[] {
  const isListed = (entry: VerseHistoryEntry) =>
    entry.kind === 'range'
      ? !isPlanned(entry, undefined, timeline)
      : entry.id === promptedId || !isPlanned(entry.reference, entry.slide?.id, timeline);

  const rows = history.filter(isListed).map(
    (entry): Addition => ({
      wallMs: entry.timestamp,
      row: { kind: 'heard', key: additionIdOf(entry), entry },
    }),
  );
  // The newest stand first in the history, and last in the list, also of those heard in the same second.
  return rows.reverse();
}

function restoredRows({ additions, history, timeline }: ChecklistSources): Addition[] {
  const heardIds = new Set(history.map(additionIdOf));

  return additions.flatMap(({ id, payload, wallMs }): Addition[] => {
    const slideId = payload.kind === 'flat' ? payload.slideId : undefined;
    const reference = labelOf(payload);
    if (!reference || heardIds.has(id) || isPlanned(payload, slideId, timeline)) return [];
    return [{ wallMs, row: { kind: 'restoredAddition', key: id, reference, heardAt: wallMs } }];
  });
}

function itemBegunBefore(
  wallMs: number,
  itemIds: readonly string[],
  ledgerRows: ReadonlyMap<string, PlanItemRow>,
): string | undefined {
  const beganAt = (id: string) => ledgerRows.get(id)?.firstActiveWallMs ?? Number.POSITIVE_INFINITY;
  return itemIds.filter((id) => beganAt(id) <= wallMs).sort((a, b) => beganAt(b) - beganAt(a))[0];
}

function isPlanned(range: VerseRange, slideId: string | undefined, { slides }: TimelineV3): boolean {
  if (slideId && slides.has(slideId)) return true;

  const heard = makeScriptureRef(range);
  if (!heard) return false;
  return [...slides.values()].some(({ kind, ref }) => {
    const planned = isScriptureKind(kind) && parseSlideScriptureRef(ref);
    return planned && scriptureRefsMatch(planned, heard);
  });
}

function labelOf(payload: LedgerAddition): string | null {
  const reference = makeScriptureRef(payload);
  if (reference) return formatReference(reference);
  return payload.kind === 'flat' && (payload.slideKind || payload.slideId) ? 'Slide' : null;
}
