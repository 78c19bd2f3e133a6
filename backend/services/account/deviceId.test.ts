/*
 * Checks that a device id stays with its computer, even when its data folder is copied to another.
 * The fake tools print what the system command would, so the real parsing of the hardware mark
 * runs as well. Calls within a test share one `device.json`, and each builds on what the last one
 * left there.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { writeFileAtomicSync } from '@backend/utils/files/writeFileAtomic';
import { expect, test, vi } from 'vitest';
import { getDeviceId } from './deviceId';

// With `spy`, the real function still writes files, and a test can make a single call fail.
vi.mock('@backend/utils/files/writeFileAtomic', { spy: true });

const mac = (id: string) => ({
  platform: 'darwin' as const,
  run: async () => `+-o Mac14,2  <class IOPlatformExpertDevice>\n    "IOPlatformUUID" = "${id}"\n`,
});
const pc = (id: string) => ({
  platform: 'win32' as const,
  run: async () =>
    `\r\nHKEY_LOCAL_MACHINE\\SYSTEM\\HardwareConfig\r\n    LastConfig    REG_SZ    {${id}}\r\n\r\n`,
});
const unreadable = {
  platform: 'darwin' as const,
  run: () => Promise.reject(new Error('no such command')),
};

test.each([
  ['a Mac', mac],
  ['a PC', pc],
])('%s that was set up from a copy gets an id of its own, and keeps it', async (_name, computer) => {
  const folder = tempFolder();
  const booth = computer('7A1F2C3D-0000-4B5C-9D8E-112233445566');
  const office = computer('7A1F2C3D-0000-4B5C-9D8E-665544332211');
  // Both ask before any file exists. The second must find the id that the first has just written.
  const [id, again] = await Promise.all([getDeviceId(folder, booth), getDeviceId(folder, booth)]);
  expect(again).toBe(id);

  const copied = await getDeviceId(folder, office);
  expect(copied).not.toBe(id);
  expect(await getDeviceId(folder, office)).toBe(copied);
});

test('a mark that is missing or cannot be read changes no id', async () => {
  const folder = tempFolder();
  writeFileSync(join(folder, 'device.json'), JSON.stringify({ deviceId: 'made-earlier' }));

  // The unreadable mark leaves the file alone, the first 'A' is added to the old id, and the last
  // 'A' matches it. Only then does 'B' count as another computer.
  for (const computer of [unreadable, mac('A'), unreadable, mac('A')])
    expect(await getDeviceId(folder, computer)).toBe('made-earlier');
  expect(await getDeviceId(folder, mac('B'))).not.toBe('made-earlier');

  writeFileSync(join(folder, 'device.json'), '{');
  await expect(getDeviceId(folder, mac('B'))).rejects.toThrow('damaged');
});

test('a full disk costs no computer the id that it has, and makes none that cannot be kept', async () => {
  const folder = tempFolder();
  const diskFull = () => {
    throw new Error('ENOSPC');
  };
  // With no id on file, a failed write must surface, or the next ask would make a different id.
  // Below, the id is already on file and only the mark is lost, so the id is still returned.
  vi.mocked(writeFileAtomicSync).mockImplementationOnce(diskFull);
  await expect(getDeviceId(folder, mac('A'))).rejects.toThrow('ENOSPC');

  writeFileSync(join(folder, 'device.json'), JSON.stringify({ deviceId: 'made-earlier' }));
  vi.mocked(writeFileAtomicSync).mockImplementationOnce(diskFull);
  expect(await getDeviceId(folder, mac('A'))).toBe('made-earlier');
});
