/*
 * Plays a page that comes up in the middle of a show after the one before it died, and reads the
 * toast that the operator gets.
 */
import { renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { letShowRun } from '@/stores/live/testing/letShowRun';
import { shownToast } from '@/stores/timeline/testing/service';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useNoticeHoldBack } from './useNoticeHoldBack';
import { useRecoveryNotices } from './useRecoveryNotices';

it('says during a show, which outlives a crash of the page, which key brings the slide back', () => {
  vi.stubGlobal('appAPI', {
    crash: { consumeDirtyExit: async () => false },
    onMainProcessErrorContained: () => () => {},
  });
  letShowRun(true);
  const { init } = useUnifiedStore.getState();
  init.startCrashCheck();
  init.startTimelineLoad();
  init.completeInit({ loadedSlideCount: 1, hydrationTimeMs: 0, hasPageDied: true, isPositionBack: true });

  // Effects run in the order of the hooks, so the show is already marked as live when the recovery
  // notice is sent.
  renderHook(() => {
    useNoticeHoldBack();
    useRecoveryNotices();
  });
  expect(shownToast()?.description).toBe('Press Space to show the slide that was on your screens.');
});
