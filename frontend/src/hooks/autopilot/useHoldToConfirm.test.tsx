/*
 * Holds a button by key under fake timers, to check which key counts and that a hold let go too
 * early leads to nothing.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { useHoldToConfirm } from './useHoldToConfirm';

test('a button is held by Enter for its whole time, and not by Space, which is the service’s', () => {
  vi.useFakeTimers();
  const onHeld = vi.fn();
  function HoldButton() {
    return <button type="button" {...useHoldToConfirm(onHeld).holdProps} />;
  }
  render(<HoldButton />);
  const button = screen.getByRole('button');
  const hold = (key: string, ms: number) => {
    fireEvent.keyDown(button, { key });
    vi.advanceTimersByTime(ms);
    fireEvent.keyUp(button, { key });
  };

  hold(' ', 5000);
  hold('Enter', 1000);
  // Enter was let go after 1000 of the 1200 ms; a timer left running would fire in this wait.
  vi.advanceTimersByTime(5000);
  expect(onHeld).not.toHaveBeenCalled();
  hold('Enter', 5000);
  expect(onHeld).toHaveBeenCalledOnce();
});
