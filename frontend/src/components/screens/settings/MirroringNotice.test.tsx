/*
 * Checks that the mirroring notice appears with the Windows instructions and goes away after a
 * later scan.
 */
import { render, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { normalizeDisplay } from '@/stores/screens/outputRecords';
import { MirroringNotice } from './MirroringNotice';

it('says so when the system mirrors the screens, until a scan finds that it does not', async () => {
  const getMirroring = vi.fn(async () => true);
  vi.stubGlobal('appAPI', { platform: 'win32', screens: { getMirroring } });
  // Each call stores a new array, even with the same display in it. That is what makes the notice
  // ask `getMirroring` again, so the answer has to be changed before the second call.
  const scanned = () => useDisplaysStore.setState({ displays: [normalizeDisplay({ id: 1 })] });
  scanned();

  const { container } = render(<MirroringNotice />);
  await screen.findByText(/press the Windows key and P/);

  getMirroring.mockResolvedValue(false);
  scanned();
  await vi.waitFor(() => expect(container.textContent).toBe(''));
});
