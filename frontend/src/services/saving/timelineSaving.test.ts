import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { expect, onTestFinished, test, vi } from 'vitest';
import { markSavedTimelineLoaded } from '@/stores/timeline/savedTimelineLatch';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { saveAndReload, timelinePersistence } from './timelineSaving';

test('a reload waits until the last edit is saved', async () => {
  const saved = Promise.withResolvers<{ success: true }>();
  const saveTimeline = vi.fn(() => saved.promise);
  const reload = vi.fn();
  vi.stubGlobal('timelineAPI', { saveTimeline });
  vi.stubGlobal('location', { reload });

  markSavedTimelineLoaded();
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
