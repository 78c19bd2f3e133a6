/*
 * Makes the Songs tab crash while it renders and checks that the damage stays inside that tab. The
 * other browsers are replaced by plain words, so the panel's text shows which one is open.
 */
import { render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, it, vi } from 'vitest';
import { MediaBrowserPanel } from './MediaBrowserPanel';

vi.mock('@/components/bible/VerseBrowser', () => ({ VerseBrowser: () => 'Genesis' }));
vi.mock('@/components/media/MediaBrowser', () => ({ MediaBrowser: () => 'Photos' }));
vi.mock('@/stores/media/mediaFoldersStore', () => ({ wireMediaFoldersFeed() {} }));
vi.mock('@/services/media/importFiles');
vi.mock('./slides/SlidesBrowser', () => ({ SlidesBrowser: () => 'Decks' }));
vi.mock('./songs/SongsBrowser', () => ({
  SongsBrowser() {
    throw new Error('A malformed song');
  },
}));

it('keeps a tab that fails to itself', async () => {
  // React reports errors caught by a boundary to the console; this keeps the expected one out of
  // the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  render(<MediaBrowserPanel />);

  await userEvent.click(screen.getByRole('tab', { name: 'Songs' }));
  expect(screen.getByRole('alert').textContent).toContain('Songs stopped working');
  // Leaving the broken tab must also clear the error, or the alert would still stand where
  // "Genesis" is expected.
  await userEvent.click(screen.getByRole('tab', { name: 'Bible' }));
  expect(screen.getByRole('tabpanel').textContent).toBe('Genesis');
});
