/*
 * Steps the timeline back or forward in its history and, while a show is under way, names the edit
 * concerned. That edit is found by comparing the timeline from before the step with the one after
 * it, so each function reads the store on both sides of the step.
 */
import { notifyInfo } from '@/stores/notifications/notify';
import { redoTimeline, undoTimeline } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { describeEdit } from '@/utils/timeline/describeEdit';
import { isShowUnderWay } from '../live/show';

const service = () => useUnifiedStore.getState().timeline;

/** During a show the operator's eyes are elsewhere, and the edit may lie out of sight. */
function tellDuringShow(edit: string | null): void {
  if (edit && isShowUnderWay()) notifyInfo(edit, { id: 'edit-undone' });
}

export function undoEdit(): void {
  const edited = service();
  undoTimeline();
  // The undone state goes in first and the edited one second, so the text tells of the edit itself
  // and not of its reversal.
  const edit = describeEdit(service(), edited);
  tellDuringShow(edit && `Undone: ${edit}`);
}

export function redoEdit(): void {
  const before = service();
  redoTimeline();
  const edit = describeEdit(before, service());
  tellDuringShow(edit && `Done again: ${edit}`);
}
