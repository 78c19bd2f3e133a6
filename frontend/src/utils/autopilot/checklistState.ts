import type { PlanItemState } from '@shared/serviceLedger/planItem';

const SONG_LABELS = new Map<PlanItemState, string>([
  ['ACTIVE', 'Now'],
  ['DONE', 'Sung ✓'],
  ['PARTIAL', 'Partly sung'],
]);
const OTHER_LABELS = new Map<PlanItemState, string>([
  ['ACTIVE', 'Now'],
  ['DONE', 'Shown ✓'],
  ['PARTIAL', 'Partly shown'],
]);

/** Nothing for an item that is still to come. */
export function stateLabelOf(state: PlanItemState, isSong: boolean): string | undefined {
  return (isSong ? SONG_LABELS : OTHER_LABELS).get(state);
}

/** What a click on the state button makes of an item: it ticks, or takes the tick back. */
export function stateAfterClick(state: PlanItemState): PlanItemState {
  return state === 'DONE' ? 'PENDING' : 'DONE';
}
