import { finishLibraryEdits } from '@/services/library/followLibraryEdits';
import { endServiceOnQuit, flushServiceRecord } from '@/services/serviceRecord/serviceRecord';
import { isSavedServiceNoticeUp } from '@/services/startup/savedService';
import { notify } from '@/stores/notifications/notify';
import { SavedTimelineNotLoadedError } from '@/stores/timeline/savedTimelineLatch';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { checkDisk, hasDiskProblem, recheckDisk } from './diskProblemNotice';
import { whenAllFinished } from './finishBeforeQuit';
import { saveBeforeLeaving } from './saveBeforeLeaving';
import { TimelinePersistenceService } from './TimelinePersistenceService';

const SAVE_FAILED_NOTICE_ID = 'timeline-save-failed';

export const timelinePersistence = new TimelinePersistenceService({
  save: () => useUnifiedStore.getState().timeline.saveTempSlides(),

  watch: (onChange) =>
    useUnifiedStore.subscribe(({ timeline }, { timeline: before }) => {
      if (
        timeline.slides !== before.slides ||
        timeline.groups !== before.groups ||
        timeline.timelineOrder !== before.timelineOrder
      )
        onChange();
    }),

  onStatus(status) {
    useUnifiedStore.getState().setSaveStatus(status);
    if (status === 'error' && !hasDiskProblem()) void checkDiskForSaving();
    if (status !== 'saved') return;

    notify.dismiss(SAVE_FAILED_NOTICE_ID);
    if (hasDiskProblem()) void recheckDisk(saveWhatWaited);
  },

  onGiveUp(error) {
    // The cause says enough, and this notice would keep every other answer off the screen.
    if (hasDiskProblem()) return void checkDiskForSaving();
    if (error instanceof SavedTimelineNotLoadedError && isSavedServiceNoticeUp()) return;

    notify.error('Save failed', {
      id: SAVE_FAILED_NOTICE_ID,
      sticky: true,
      description:
        'Your latest changes may not be saved. Make another change to try saving again, or contact support if this keeps happening.',
    });
  },
});

/** Tells of a full disk or a locked folder, and saves the service once that has gone. */
export function checkDiskForSaving(): Promise<void> {
  return checkDisk(saveWhatWaited);
}

function saveWhatWaited(): void {
  // The top bar shows how it went.
  if (timelinePersistence.hasUnsavedChanges) timelinePersistence.flushNow().catch(() => {});
}

/** Runs from the page's start, apart from anything drawn, so that a broken window still saves its work. */
export function startSavingTimeline(): void {
  timelinePersistence.start();

  window.appAPI.onFlushBeforeQuit(async () => {
    await Promise.all([
      finishLibraryEdits().then(() => saveBeforeLeaving(timelinePersistence)),
      flushServiceRecord(),
    ]);
    await endServiceOnQuit();
    await whenAllFinished();
    window.appAPI.signalFlushComplete();
  });
}

export async function saveAndReload(): Promise<void> {
  await finishLibraryEdits();
  if (timelinePersistence.hasUnsavedChanges) await saveBeforeLeaving(timelinePersistence);
  location.reload();
}
