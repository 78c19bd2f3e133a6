/*
 * Drives the real button, picker and store together, with fake timers to control when the notice
 * about saving appears.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { selectSeat } from '@/stores/account/accountStore';
import { useTransitionsStore } from '@/stores/live/transitionsStore';
import { notify } from '@/stores/notifications/notify';
import { TransitionsButton } from './TransitionsButton';

// Unmounts while the fake timers are still in place, then restores the real clock for whatever
// runs next.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

test('a burst of changes applies at once, and says once where it stays when there is no seat to keep it', async () => {
  vi.useFakeTimers();
  const flash = vi.spyOn(notify, 'flash');
  render(<TransitionsButton />);
  fireEvent.click(screen.getByRole('button', { name: 'Transitions' }));
  // Unlinking has to come first: the slider carries the name looked up below only while the
  // lengths are separate.
  fireEvent.click(screen.getByRole('button', { name: 'Link transition durations' }));
  const slider = screen.getByRole('slider', { name: 'Text and objects transition speed' });
  fireEvent.keyDown(slider, { key: 'ArrowLeft' });

  // The arrow key moved the text length to 0, while the background kept its 300 because the two
  // are no longer linked.
  const chosen = { durationMs: 0, backgroundCrossfadeMs: 300, transitionsLinked: false };
  // Checked before the clock moves, which proves that the store does not wait for the delayed
  // notice.
  expect(useTransitionsStore.getState()).toMatchObject(chosen);
  await act(() => vi.advanceTimersByTimeAsync(400));
  // Two changes were made, the unlinking and the key press, yet there is one message.
  expect(flash.mock.calls).toEqual([['Saved on this computer.']]);

  selectSeat({ id: 'hall', name: 'Main hall', isDefault: true });
  fireEvent.keyDown(slider, { key: 'ArrowRight' });
  await act(() => vi.advanceTimersByTimeAsync(400));
  // Still the single call from before: with a seat selected, a further change adds no message.
  expect(flash).toHaveBeenCalledOnce();
});
