/*
 * Checks hasRoomFor with plain numbers, so no real disk is read: each case gives a file, the free
 * and total bytes, and the expected answer.
 */
import { expect, it } from 'vitest';
import { hasRoomFor } from './diskRoom';

const MB = 10 ** 6;
const GB = 10 ** 9;

// Of the 4 GB disk a quarter, 1 GB, stays free instead of 5 GiB, so 2 GB free suffice.
it.each([
  ['a film on a disk with plenty of room', { bytes: GB, isUrgent: false }, 20 * GB, 500 * GB, true],
  ['a film that would take the last gigabytes', { bytes: GB, isUrgent: false }, 5 * GB, 500 * GB, false],
  ['... when the service shows it', { bytes: GB, isUrgent: true }, 5 * GB, 500 * GB, true],
  ['a picture of the service on a full disk', { bytes: MB, isUrgent: true }, 100 * MB, 500 * GB, false],
  ['a picture on a small disk', { bytes: MB, isUrgent: false }, 2 * GB, 4 * GB, true],
  ['what has been fetched already', { bytes: 0, isUrgent: false }, 0, 500 * GB, true],
])('knows whether there is room for %s', (_, file, freeBytes, totalBytes, expected) => {
  expect(hasRoomFor(file, { freeBytes, totalBytes })).toBe(expected);
});
