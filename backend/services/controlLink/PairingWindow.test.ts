/*
 * Checks the pairing window's limits on its own, without a server: separate guess budgets, single
 * use and expiry.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { PairingWindow } from './PairingWindow';

function openWindow() {
  const window = new PairingWindow(() => {});
  window.open();
  return { window, code: window.view()?.code ?? '' };
}

test('guesses from the network cannot lock out this computer, and a code pairs only once', () => {
  const { window, code } = openWindow();
  // These twenty use up the network's budget, so even the right code is then locked there.
  for (let guess = 0; guess < 20; guess++) expect(window.check('no', false)).toBe('wrong');

  expect(window.check(code, false)).toBe('locked');
  expect(window.check(code, true)).toBe('right');
  expect(window.check(code, true)).toBe('closed');
});

test('a code expires even when the computer slept through its timer', () => {
  const { window, code } = openWindow();
  // Only the clock moves, not the timer, so the expiry check alone has to close the window.
  vi.setSystemTime(Date.now() + 180_000);
  onTestFinished(() => void vi.useRealTimers());

  expect(window.check(code, true)).toBe('closed');
});
