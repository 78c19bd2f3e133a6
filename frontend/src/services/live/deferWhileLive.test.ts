/*
 * Checks which open dialogs hold back a newer service. `deferWhileServiceInUse` runs its action
 * before it returns when nothing is in the way, so the count can be checked without timers.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { useGuideStore } from '@/stores/guides/guideStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { deferWhileServiceInUse } from './deferWhileLive';

const modals = () => useUnifiedStore.getState().modals;

afterEach(() => {
  document.body.replaceChildren();
  useGuideStore.getState().clearAll();
  modals().setSundayPostsOpen(false);
});

it.each([
  ['waits for a dialog that the operator has opened', () => {}, 0],
  ['does not wait for the posts to approve', () => modals().setSundayPostsOpen(true), 1],
  [
    "does not wait for a guide's card",
    () => {
      useGuideStore.getState().enqueue({ kind: 'consent', id: 'guide.consent' });
      useGuideStore.getState().setAppReady();
    },
    1,
  ],
])('a newer service %s', (_what, open, taken) => {
  // Every case has a modal dialog in the page; only the store state set by `open` tells them
  // apart.
  document.body.innerHTML = '<div role="dialog" aria-modal="true"></div>';
  open();

  const take = vi.fn();
  const callOff = deferWhileServiceInUse(take);
  expect(take).toHaveBeenCalledTimes(taken);
  // Stops the interval that the waiting case leaves behind; for the others it does nothing.
  callOff();
});
