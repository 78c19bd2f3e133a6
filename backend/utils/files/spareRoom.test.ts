import { existsSync, readdirSync, symlinkSync } from 'node:fs';
import { tempFolder } from '@backend/testing/tempFolder';
import { expect, test } from 'vitest';
import { giveBackSpareRoom, keepSpareRoom } from './spareRoom';

test('room is set aside while there is plenty, and given back in two parts once the disk is full', async () => {
  const folder = tempFolder();
  const count = () => readdirSync(folder).length;

  await keepSpareRoom(folder, () => 500);
  expect(count()).toBe(0);

  await keepSpareRoom(folder, () => 50_000);
  giveBackSpareRoom(folder, () => 500);
  expect(count()).toBe(2);

  for (const left of [1, 0, 0]) {
    giveBackSpareRoom(folder, () => 0);
    expect(count()).toBe(left);
  }
});

test.runIf(existsSync('/dev/full'))('no half block is left where a quota ends before the disk', async () => {
  const folder = tempFolder();
  symlinkSync('/dev/full', `${folder}/spare-room-1.bin`);

  await keepSpareRoom(folder, () => 50_000);
  expect(readdirSync(folder)).toEqual([]);
});
