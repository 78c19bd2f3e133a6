/*
 * Repeats opens and closes, one of them for an unknown id, and checks that the blocker is taken
 * once and released once.
 */
import { expect, it, vi } from 'vitest';
import { PresentationActivity } from './presentationActivity';

it('keeps the displays awake from the first output to the last, however events repeat', () => {
  const release = vi.fn();
  const preventDisplaySleep = vi.fn(() => release);
  const activity = new PresentationActivity({ preventDisplaySleep });

  for (const id of [1, 1, 2]) activity.outputWindowOpened(id);
  // Window 2 is still open and 9 never was, so neither close may release.
  for (const id of [1, 9]) activity.outputWindowClosed(id);
  expect(release).not.toHaveBeenCalled();

  for (const id of [2, 2]) activity.outputWindowClosed(id);
  expect(preventDisplaySleep).toHaveBeenCalledOnce();
  expect(release).toHaveBeenCalledOnce();
});
