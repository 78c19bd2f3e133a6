/*
 * Asks for parts of this very source file and compares status and body with slices of its text, so
 * the cases hold whatever its length.
 */
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { fileReply } from './fileReply';
import { webResponseOf } from './webResponse';

const path = import.meta.filename;
/**
 * One character per byte makes the length the size in bytes. The body is decoded as UTF-8, so this
 * source must stay plain ASCII to match.
 */
const content = readFileSync(path, 'latin1');
const size = content.length;

const requestFor = (range = '') => ({ method: 'GET', headers: new Headers({ range }) });

it.each([
  ['bytes=2-5', 206, content.slice(2, 6)],
  ['bytes=0-0', 206, content.slice(0, 1)],
  [`bytes=${size - 3}-`, 206, content.slice(-3)],
  [`bytes=${size - 3}-99999999`, 206, content.slice(-3)],
  ['bytes=-4', 206, content.slice(-4)],
  [`bytes=${size}-`, 416, ''],
  ['bytes=0-1,4-5', 200, content],
])('answers %s with %i', async (range, status, body) => {
  const response = webResponseOf(await fileReply(path, requestFor(range)));

  expect([response.status, await response.text()]).toEqual([status, body]);
});

it('finds neither a missing file nor a folder', async () => {
  expect((await fileReply(`${path}.missing`, requestFor())).status).toBe(404);
  expect((await fileReply(import.meta.dirname, requestFor())).status).toBe(404);
});
