/*
 * Exercises the spare blocks in a temporary folder with made-up amounts of free space, so that no
 * disk has to be full.
 */
import { existsSync, readdirSync, symlinkSync } from 'node:fs';
import { tempFolder } from '@backend/testing/tempFolder';
import { expect, test } from 'vitest';
import { giveBackSpareRoom, keepSpareRoom } from './spareRoom';

test('room is set aside while there is plenty, and a full disk has some for a save, for the quit and for the next start', async () => {
  const folder = tempFolder();
  const count = () => readdirSync(folder).length;

  await keepSpareRoom(folder, () => 500);
  expect(count()).toBe(0);

  await keepSpareRoom(folder, () => 50_000);
  for (const need of ['quit', 'start'] as const) giveBackSpareRoom(folder, need, () => 500);
  expect(count()).toBe(3);

  for (const need of ['save', 'quit', 'start'] as const) {
    // Each need reaches one block further than the one before, so its second call finds nothing
    // left to give.
    const answers = [1, 2].map(() => giveBackSpareRoom(folder, need, () => 0));
    expect(answers).toEqual([true, false]);
  }
});

test.runIf(existsSync('/dev/full'))('no half block is left where a quota ends before the disk', async () => {
  const folder = tempFolder();
  // Writes through this link fail for want of space, and the link itself must be gone afterwards.
  symlinkSync('/dev/full', `${folder}/spare-room-1.bin`);

  await keepSpareRoom(folder, () => 50_000);
  expect(readdirSync(folder)).toEqual([]);
});
