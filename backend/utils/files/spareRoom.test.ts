import { readdirSync } from 'node:fs';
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
