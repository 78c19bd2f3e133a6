import { formatReference } from '@shared/bible/passage';
import type { LedgerAddition, LedgerAdditionRow } from '@shared/serviceLedger/addition';
import type { PlanItemRow } from '@shared/serviceLedger/planItem';
import { isScriptureKind } from '@shared/timeline/slideKinds';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { makeScriptureRef, parseSlideScriptureRef, scriptureRefsMatch } from './scriptureRefs';

export type ChecklistRow =
  | { kind: 'item'; key: string }
  /** A verse outside the plan that was heard before the program last stopped. */
  | { kind: 'restoredAddition'; key: string; reference: string; heardAt: number };

interface ChecklistSources {
  timeline: TimelineV3;
  ledgerRows: ReadonlyMap<string, PlanItemRow>;
  additions: readonly LedgerAdditionRow[];
}

/** The service in its order, with each verse that was heard after the item during which it was. */
export function buildChecklistRows({ timeline, ledgerRows, additions }: ChecklistSources): ChecklistRow[] {
  const { timelineOrder, slides, groups } = timeline;
  const itemIds = timelineOrder.filter((id) => groups.has(id) || slides.has(id));
  const heard = additions
    .filter(({ payload }) => !isPlanned(payload, timeline))
    .sort((a, b) => a.wallMs - b.wallMs)
    .flatMap(({ id, payload, wallMs }) => {
      const reference = labelOf(payload);
      const after = itemBegunBefore(wallMs, itemIds, ledgerRows);
      return reference
        ? { after, row: { kind: 'restoredAddition', key: id, reference, heardAt: wallMs } as const }
        : [];
    });
  const heardAfter = (itemId?: string) => heard.filter(({ after }) => after === itemId).map(({ row }) => row);

  return [
    ...heardAfter(undefined),
    ...itemIds.flatMap((key): ChecklistRow[] => [{ kind: 'item', key }, ...heardAfter(key)]),
  ];
}

function itemBegunBefore(
  wallMs: number,
  itemIds: readonly string[],
  ledgerRows: ReadonlyMap<string, PlanItemRow>,
): string | undefined {
  const beganAt = (id: string) => ledgerRows.get(id)?.firstActiveWallMs ?? Number.POSITIVE_INFINITY;
  return itemIds.filter((id) => beganAt(id) <= wallMs).sort((a, b) => beganAt(b) - beganAt(a))[0];
}

function isPlanned(payload: LedgerAddition, { slides }: TimelineV3): boolean {
  if (payload.kind === 'flat' && payload.slideId && slides.has(payload.slideId)) return true;

  const heard = makeScriptureRef(payload);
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
