/*
 * Puts four questions to one rendered dialog and answers them by mouse and keyboard, to check
 * their order and when an answer is stored.
 */
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { askFpsChoice } from '@/stores/video/fpsChoiceRequestStore';
import { FpsChoiceModal } from './FpsChoiceModal';

test('questions are asked in turn until an answer is remembered, and Escape converts without remembering anything', async () => {
  render(<FpsChoiceModal />);
  // The promises come back inside an array, so act does not wait for them. They settle only after
  // the clicks below.
  const answers = await act(async () => ['a', 'b', 'c', 'd'].map(askFpsChoice));
  const tick = () => userEvent.click(screen.getByRole('checkbox'));
  const keep = () => userEvent.click(screen.getByRole('button', { name: 'Keep 60' }));

  await tick();
  // Answers "a" with to30 and clears the tick, so the next answer, for "b", is not remembered
  // either.
  await userEvent.keyboard('{Escape}');
  await keep();
  expect(useUnifiedStore.getState().settings.media.fpsChoice).toBeNull();

  // Ticked again at "c", so this one answer also settles "d".
  await tick();
  await keep();
  expect(await Promise.all(answers)).toEqual(['to30', 'keep60', 'keep60', 'keep60']);
  expect(useUnifiedStore.getState().settings.media.fpsChoice).toBe('keep60');
});
