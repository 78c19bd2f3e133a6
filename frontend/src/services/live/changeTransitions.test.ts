/*
 * Checks how the transition duration settles when two choices are made before the cloud has
 * answered the first. The save call is replaced by promises that the test settles by hand, and
 * fake timers decide when anything delayed runs.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { setSeatTransitions } from '@/services/account/seat/seatApi';
import { resetAccount, selectSeat } from '@/stores/account/accountStore';
import { readSeat } from '@/stores/account/teamDocuments';
import { useTransitionsStore } from '@/stores/live/transitionsStore';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { changeTransitions } from './changeTransitions';

vi.mock('@/services/account/seat/seatApi', () => ({ setSeatTransitions: vi.fn() }));

const duration = () => useTransitionsStore.getState().durationMs;
/**
 * Holds one open promise for each save, in the order of the calls, so `answers[0]` belongs to the
 * choice of 500 and `answers[1]` to that of 1000.
 */
const answers: PromiseWithResolvers<void>[] = [];

async function choose(durationMs: number): Promise<void> {
  changeTransitions(() => useTransitionsStore.getState().setDurationMs(durationMs));
  // One second outlasts the 400 ms timer in `changeTransitions`, so nothing of this choice still
  // waits there when the next is made.
  await vi.advanceTimersByTimeAsync(1000);
}

beforeEach(() => {
  vi.useFakeTimers();
  answers.length = 0;
  vi.mocked(setSeatTransitions).mockImplementation(() => {
    const answer = Promise.withResolvers<void>();
    answers.push(answer);
    return answer.promise;
  });
  useTransitionsStore.getState().resetToDefaults();
  useNotificationStore.setState({ toasts: [] });
  // With a seat selected, `changeTransitions` does not flash its notice about this computer.
  selectSeat(readSeat('hall', {}));
});
afterEach(() => {
  resetAccount();
  vi.useRealTimers();
});

it.each([
  ['what was before all of them, when none can be saved', false, 300, 1],
  ['the last, when only that one is saved', true, 1000, 0],
])('of choices made while a slow cloud answers, keeps %s', async (_case, isSaved, kept, notices) => {
  await choose(500);
  await choose(1000);
  answers[0]?.reject(new Error('No answer'));
  // Advancing by 0 ms lets the rejection's handlers run without moving the clock.
  await vi.advanceTimersByTimeAsync(0);
  // The failure of the first save must not take back the newer choice, which is still unanswered.
  expect(duration()).toBe(1000);

  if (isSaved) answers[1]?.resolve();
  else answers[1]?.reject(new Error('No answer'));
  await vi.advanceTimersByTimeAsync(0);
  // If the second save fails too, the duration returns to 300, not to the unsaved 500, with a
  // single notice for both failures. If it succeeds, 1000 stays and no notice appears.
  expect([duration(), useNotificationStore.getState().toasts.length]).toEqual([kept, notices]);
});
