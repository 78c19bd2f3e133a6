/*
 * Renders the download section against a stubbed sync API and checks its wording before and after
 * a failed and a successful switch.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { it, vi } from 'vitest';
import { DownloadEverythingSection } from './DownloadEverythingSection';

/**
 * The missing 1536 bytes exceed the 2048 free less the 1024 kept free, which brings out the
 * sentence about files staying in the cloud.
 */
const api = vi.hoisted(() => ({
  getMediaLibraryTotals: async () => ({
    enabled: true,
    totalCount: 12,
    totalBytes: 3 * 1024 ** 3,
    missingCount: 1,
    missingBytes: 1536,
    room: { freeBytes: 2048, keptFreeBytes: 1024 },
  }),
  getDownloadEverything: async () => ({ enabled: true, downloadEverything: false }),
  setDownloadEverything: vi.fn(),
  onMediaSyncChanged: () => () => {},
}));

it('says what it needs and what there is, and turns on only when the change was stored', async () => {
  // The first click is refused, so the same button must still be there for the second one.
  api.setDownloadEverything.mockResolvedValueOnce({ ok: false }).mockResolvedValueOnce({ ok: true });
  vi.stubGlobal('librarySyncAPI', api);
  render(<DownloadEverythingSection />);

  const turnOn = () => vi.waitFor(() => screen.getByRole('button', { name: 'Download everything (3 GB)' }));
  await userEvent.click(await turnOn());
  screen.getByText(/That needs 1\.5 KB, and this computer has 2 KB free\. Orvane keeps 1 KB free/);
  await userEvent.click(await turnOn());

  await vi.waitFor(() => screen.getByText(/^1 file is still coming down \(1\.5 KB left\)/));
});
