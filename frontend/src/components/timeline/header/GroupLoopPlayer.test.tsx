/*
 * Walks the loop player through one service with two groups and a loose item, setting the loop
 * store by hand and reading the rendered buttons and text.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import { openService } from '@/stores/timeline/testing/service';
import { useGroupLoopStore } from '@/stores/timeline/view/groupLoopStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { GroupLoopPlayer } from './GroupLoopPlayer';

it('names the looped group, and offers another one that is selected while the loop rests', () => {
  openService('Notices[a,b] song Sending[c,d]');
  useGroupLoopStore.setState({ activeGroupId: 'Notices', playbackState: 'playing' });
  render(<GroupLoopPlayer />);
  const select = (id: string) => act(() => useUnifiedStore.getState().selection.selectOnly(id));

  // While the loop plays, selecting another group leaves it on show.
  select('Sending');
  expect(screen.getByRole('button', { name: 'Pause' })).toBeTruthy();
  expect(screen.getByText('Notices')).toBeTruthy();

  // Once paused, the loop gives way to the selected group.
  act(() => useGroupLoopStore.setState({ playbackState: 'paused' }));
  expect(screen.getByRole('button').getAttribute('data-tooltip')).toBe('Loop Sending');

  // The song is no group, so the paused loop comes back.
  select('song');
  expect(screen.getByRole('button', { name: 'Resume' })).toBeTruthy();
});
