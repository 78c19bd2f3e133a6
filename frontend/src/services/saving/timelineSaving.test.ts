/*
 * Checks that a reload and a quit hold back until pending work has settled, by keeping a promise
 * open and looking at the final call before and after it resolves. Both go through the shared
 * timelinePersistence and the real store, with the page's globals stubbed.
 */
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { expect, onTestFinished, test, vi } from 'vitest';
import { markSavedTimelineLoaded } from '@/stores/timeline/savedTimelineLatch';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { finishBeforeQuit } from './finishBeforeQuit';
import { saveAndReload, startSavingTimeline, timelinePersistence } from './timelineSaving';

test('a reload waits until the last edit is saved', async () => {
  const saved = Promise.withResolvers<{ success: true }>();
  const saveTimeline = vi.fn(() => saved.promise);
  const reload = vi.fn();
  vi.stubGlobal('timelineAPI', { saveTimeline });
  vi.stubGlobal('location', { reload });

  markSavedTimelineLoaded();
  // The watch must run before the edit: a change it misses leaves hasUnsavedChanges false, and
  // saveAndReload would reload without a save.
  onTestFinished(timelinePersistence.start());
  useUnifiedStore.getState().timeline.replaceTimeline(timelineOf('a'));

  const reloading = saveAndReload();
  await vi.waitFor(() =>
    expect(saveTimeline).toHaveBeenCalledWith(expect.objectContaining({ timelineOrder: ['a'] })),
  );
  expect(reload).not.toHaveBeenCalled();

  saved.resolve({ success: true });
  await reloading;
  expect(reload).toHaveBeenCalledOnce();
});

test('a quit waits for a sign-out that is under way', async () => {
  let quit = async () => {};
  const signalFlushComplete = vi.fn();
  vi.stubGlobal('timelineAPI', { saveTimeline: async () => ({ success: true }) });
  vi.stubGlobal('appAPI', {
    onFlushBeforeQuit(listener: typeof quit) {
      quit = listener;
    },
    signalFlushComplete,
  });
  startSavingTimeline();

  const signedOut = Promise.withResolvers<void>();
  void finishBeforeQuit(signedOut.promise);
  const quitting = quit();
  // Gives the earlier steps of the quit time to end, so that the open sign-out is what holds back
  // the signal.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(signalFlushComplete).not.toHaveBeenCalled();

  signedOut.resolve();
  await quitting;
  expect(signalFlushComplete).toHaveBeenCalledOnce();
});
