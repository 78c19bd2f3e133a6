/*
 * Checks status and body of range requests against slices of this source file itself, and that a
 * missing path or a folder gives 404.
 */
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { fileResponse } from './fileResponse';

const path = import.meta.filename;
const content = readFileSync(path, 'latin1');
const size = content.length;

// Ends are inclusive, so 2-5 is four bytes. An end past the file is cut back, a start at its size
// fails, and several ranges get the whole.
it.each([
  ['bytes=2-5', 206, content.slice(2, 6)],
  ['bytes=0-0', 206, content.slice(0, 1)],
  [`bytes=${size - 3}-`, 206, content.slice(-3)],
  [`bytes=${size - 3}-99999999`, 206, content.slice(-3)],
  ['bytes=-4', 206, content.slice(-4)],
  [`bytes=${size}-`, 416, ''],
  ['bytes=0-1,4-5', 200, content],
])('answers %s with %i', async (range, status, body) => {
  const response = await fileResponse(path, { headers: { range } });

  expect([response.status, await response.text()]).toEqual([status, body]);
});

it('finds neither a missing file nor a folder', async () => {
  expect((await fileResponse(`${path}.missing`)).status).toBe(404);
  expect((await fileResponse(import.meta.dirname)).status).toBe(404);
});
