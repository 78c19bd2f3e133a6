/*
 * Checks that a conflict row offers the website only for a song, and that the click both closes
 * the popover and opens the duplicates page.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, it, vi } from 'vitest';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { SyncItemRow } from './SyncItemRow';

it('a song of which there are two versions leads to where they can be compared', async () => {
  const openExternal = vi.fn(async () => ({ success: true }));
  // The row reads websiteUrl from window.appAPI while it renders, so the stub has to be in place
  // before the first render.
  vi.stubGlobal('appAPI', {
    cloudSettings: { websiteUrl: 'https://orvane.example' },
    shell: { openExternal },
  });
  useOnlineStatusStore.setState({ isOnline: false });
  const onClose = vi.fn();
  // With canRetry false the retry button can't appear, so a button that is found can only be the
  // website one.
  const conflict = {
    status: 'conflict',
    isInCloud: true,
    lastError: null,
    reason: '',
    isSettled: false,
    canRetry: false,
  } as const;
  const rowOf = (kind: string) => (
    <SyncItemRow item={{ ...conflict, kind, localId: 'a' }} busyKey={null} run={vi.fn()} onClose={onClose} />
  );

  // The slide goes first: it differs from the song in nothing but its kind, which shows that the
  // kind decides.
  const { rerender } = render(rowOf('slide'));
  expect(screen.queryByRole('button')).toBeNull();

  rerender(rowOf('song'));
  await userEvent.click(screen.getByRole('button', { name: 'Show me this on the website' }));
  expect(onClose).toHaveBeenCalledOnce();
  expect(openExternal).toHaveBeenCalledWith('https://orvane.example/library/duplicates');
});
