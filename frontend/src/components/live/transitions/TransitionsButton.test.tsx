import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import * as seats from '@/services/account/seat/seatApi';
import { selectSeat } from '@/stores/account/accountStore';
import { DEFAULT_TRANSITIONS, useTransitionsStore } from '@/stores/live/transitionsStore';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { TransitionsButton } from './TransitionsButton';

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

test('a burst of changes applies at once, is saved once, and is taken back whole when the seat refuses it', async () => {
  vi.useFakeTimers();
  const save = vi.spyOn(seats, 'setSeatTransitions').mockRejectedValue(new Error('offline'));
  selectSeat({ id: 'hall', name: 'Main hall', isDefault: true });

  render(<TransitionsButton />);
  fireEvent.click(screen.getByRole('button', { name: 'Transitions' }));
  fireEvent.click(screen.getByRole('button', { name: 'Link transition durations' }));
  fireEvent.keyDown(screen.getByRole('slider', { name: 'Text and objects transition speed' }), {
    key: 'ArrowLeft',
  });

  const chosen = { durationMs: 0, backgroundCrossfadeMs: 300, transitionsLinked: false };
  expect(useTransitionsStore.getState()).toMatchObject(chosen);

  await act(() => vi.advanceTimersByTimeAsync(400));
  expect(save.mock.calls).toEqual([['hall', chosen]]);
  expect(useTransitionsStore.getState()).toMatchObject(DEFAULT_TRANSITIONS);
  expect(useNotificationStore.getState().toasts).toMatchObject([{ kind: 'error' }]);
});
