/*
 * Covers what keeps file work in a data folder sound: paths that lead outside are refused, renames
 * are retried, a failed atomic write cleans up, and one-time work repeats until it is recorded.
 * The rename cases inject their platform and operations, so each runs alike on any host; the tests
 * that need files use real temporary folders.
 */
import { mkdirSync, readdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it, vi } from 'vitest';
import { tempFolder } from '../../testing/tempFolder';
import { runMigrationOnce } from '../runMigrationOnce';
import { resolveUserDataPath, sanitizeRelativePathSync } from './pathSecurity';
import { renameWithRetry, renameWithRetrySync } from './renameWithRetry';
import { writeFileAtomic } from './writeFileAtomic';

describe('untrusted relative paths', () => {
  // No platform is passed in, so the Windows forms must be refused on whichever host runs this.
  it.each([
    ['', 'Path must be a non-empty string'],
    ['/etc/passwd', 'Absolute paths not allowed'],
    ['\\\\server\\share', 'Absolute paths not allowed'],
    ['C:x', 'Absolute paths not allowed'],
    ['media\\..\\..\\x', 'Path traversal detected'],
  ])('refuses %j', (path, message) => {
    expect(() => sanitizeRelativePathSync(path)).toThrow(message);
  });

  it('follows links, and refuses what they or a like-named sibling lead to outside', async () => {
    const root = tempFolder();
    const data = join(root, 'data');
    mkdirSync(join(data, 'media'), { recursive: true });
    mkdirSync(join(root, 'data-old'));
    symlinkSync(join(data, 'media'), join(data, 'inside'));
    symlinkSync(root, join(data, 'outside'));

    // The link's target is expected, not the link. The two compare equal because `tempFolder` has
    // already resolved its own path.
    await expect(resolveUserDataPath('inside', data)).resolves.toBe(join(data, 'media'));
    await expect(resolveUserDataPath('outside', data)).rejects.toThrow('Path escapes sandbox');
    // `data-old` starts with the same letters as `data`, so a bare prefix comparison would let it
    // through.
    await expect(resolveUserDataPath('../data-old', data)).rejects.toThrow('Path escapes sandbox');
  });
});

it.each([
  ['win32', 'EBUSY', 9, 5],
  ['win32', 'EXDEV', 1, 1],
  ['darwin', 'EBUSY', 1, 1],
])(
  'on %s tries a rename refused with %s %i times, or %i when blocking',
  async (platform, code, tries, syncTries) => {
    const rename = vi.fn(() => {
      throw Object.assign(new Error(code), { code });
    });
    const operations = { platform, rename, wait: async () => {} };

    await expect(renameWithRetry('a', 'b', operations)).rejects.toThrow(code);
    expect(() => renameWithRetrySync('a', 'b', operations)).toThrow(code);
    // One mock serves both variants, so their calls add up: 9 + 5 = 14 in the first row, 1 + 1 = 2
    // in the others.
    expect(rename).toHaveBeenCalledTimes(tries + syncTries);
  },
);

it('leaves no temporary file behind when an atomic write fails', async () => {
  const folder = tempFolder();
  // A folder already holds the target's name, so the text cannot take its place.
  mkdirSync(join(folder, 'taken'));

  await expect(writeFileAtomic(join(folder, 'taken'), 'text')).rejects.toThrow();
  expect(readdirSync(folder)).toEqual(['taken']);
});

it('repeats one-time work until it is complete and its marker is written', async () => {
  const folder = tempFolder();
  const run = (complete: boolean, where = folder) => runMigrationOnce(where, 'work', async () => complete);
  expect([await run(false), await run(true), await run(true)]).toEqual(['incomplete', 'done', 'skipped']);

  const unwritable = tempFolder();
  // A plain file stands where a folder is needed, so the marker cannot be written and the second
  // run does the work again.
  writeFileSync(join(unwritable, 'migrations'), '');
  expect([await run(true, unwritable), await run(true, unwritable)]).toEqual(['done', 'done']);
});
