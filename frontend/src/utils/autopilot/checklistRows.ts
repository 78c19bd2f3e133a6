import { formatReference, type PassageAddress } from '@shared/bible/passage';
import type { LedgerAddition, LedgerAdditionRow } from '@shared/serviceLedger/addition';
import type { PlanItemRow } from '@shared/serviceLedger/planItem';
import type { Slides } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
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
  | { kind: 'restoredAddition'; key: string; reference: string; heardAt: number; version?: string };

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

  const isPlanned = planOf(timeline.slides);
  const additions = [...heardRows(sources, isPlanned), ...restoredRows(sources, isPlanned)].sort(
    (a, b) => a.wallMs - b.wallMs,
  );
  const rowsByItem = Map.groupBy(additions, ({ wallMs }) => itemBegunBefore(wallMs, itemIds, ledgerRows));
  const rowsAfter = (itemId?: string) => (rowsByItem.get(itemId) ?? []).map(({ row }) => row);

  return [
    ...rowsAfter(undefined),
    ...itemIds.flatMap((key): ChecklistRow[] => [{ kind: 'item', key }, ...rowsAfter(key)]),
  ];
}

function heardRows({ history, promptedId }: ChecklistSources, isPlanned: IsPlanned): Addition[] {
  const isListed = (entry: VerseHistoryEntry) =>
    entry.kind === 'range'
      ? !isPlanned(entry)
      : entry.id === promptedId || !isPlanned(entry.reference, entry.slide?.id);

  const rows = history.filter(isListed).map(
    (entry): Addition => ({
      wallMs: entry.timestamp,
      row: { kind: 'heard', key: additionIdOf(entry), entry },
    }),
  );
  // The newest stand first in the history, and last in the list, also of those heard in the same second.
  return rows.reverse();
}

function restoredRows({ additions, history }: ChecklistSources, isPlanned: IsPlanned): Addition[] {
  const heardIds = new Set(history.map(additionIdOf));

  return additions.flatMap(({ id, payload, wallMs }): Addition[] => {
    const slideId = payload.kind === 'flat' ? payload.slideId : undefined;
    const reference = labelOf(payload);
    if (!reference || heardIds.has(id) || isPlanned(payload, slideId)) return [];
    const version = payload.kind === 'flat' ? payload.version : undefined;
    return [{ wallMs, row: { kind: 'restoredAddition', key: id, reference, heardAt: wallMs, version } }];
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

type IsPlanned = (heard: VerseRange, slideId?: string) => boolean;

/** Tells which verses the service holds. */
function planOf(slides: Slides): IsPlanned {
  const planned = [...slides.values()].flatMap((slide) => passageOf(slide) ?? []);

  return (range, slideId = '') => {
    if (slides.has(slideId)) return true;
    const heard = makeScriptureRef(range);
    return heard !== null && planned.some((passage) => scriptureRefsMatch(passage, heard));
  };
}

const knownPassages = new WeakMap<SlideV3, PassageAddress | null>();

/** Reads each citation once, since the rows are made anew whenever a slide airs. No slide is ever changed in place. */
function passageOf(slide: SlideV3): PassageAddress | null {
  const known = knownPassages.get(slide);
  if (known !== undefined) return known;

  const passage = isScriptureKind(slide.kind) ? parseSlideScriptureRef(slide.ref) : null;
  knownPassages.set(slide, passage);
  return passage;
}

function labelOf(payload: LedgerAddition): string | null {
  const reference = makeScriptureRef(payload);
  if (reference) return formatReference(reference);
  return payload.kind === 'flat' && (payload.slideKind || payload.slideId) ? 'Slide' : null;
}
