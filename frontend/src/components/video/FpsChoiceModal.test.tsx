import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { askFpsChoice } from '@/stores/video/fpsChoiceRequestStore';
import { FpsChoiceModal } from './FpsChoiceModal';

test('questions are asked in turn, and Escape converts without remembering anything', async () => {
  render(<FpsChoiceModal />);
  const answers = await act(async () => [askFpsChoice('a'), askFpsChoice('b')]);

  await userEvent.click(screen.getByRole('checkbox'));
  await userEvent.keyboard('{Escape}');
  await userEvent.click(screen.getByRole('button', { name: 'Keep 60' }));

  expect(await Promise.all(answers)).toEqual(['to30', 'keep60']);
  expect(useUnifiedStore.getState().settings.media.fpsChoice).toBeNull();
});
