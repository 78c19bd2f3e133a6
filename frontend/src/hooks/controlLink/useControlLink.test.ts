/*
 * Leaves the settings page twice, once untouched and once with a pairing request open, and looks
 * at whether pairing is stopped.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { useControlLink } from './useControlLink';

test('leaving the page closes a code that is still on its way, and otherwise asks nothing', () => {
  const unanswered = () => new Promise(() => {});
  const stopPairing = vi.fn(unanswered);
  vi.stubGlobal('appAPI', {
    controlLink: { getStatus: unanswered, startPairing: unanswered, stopPairing, onStatus: () => () => {} },
  });

  renderHook(useControlLink).unmount();
  expect(stopPairing).not.toHaveBeenCalled();

  const { result, unmount } = renderHook(useControlLink);
  // The `void` keeps the promise from `act`, which would otherwise wait for an answer that does
  // not come.
  act(() => void result.current.startPairing());
  unmount();
  expect(stopPairing).toHaveBeenCalledOnce();
});
