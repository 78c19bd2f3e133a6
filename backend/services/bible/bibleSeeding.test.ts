/*
 * Seeds Bibles from one temporary folder, playing the bundle, into another, playing the user's
 * data, and then looks at which files arrived. `install` fills both; a test may then damage or
 * lock some files before it calls the synchronous step, the background step or both. The content
 * tells where a file came from: 'bundled' or 'own'.
 */
import { chmodSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { expect, it } from 'vitest';
import { ensureUserBibles, seedRemainingBibles } from './bibleSeeding';
import { writeBibleFile } from './writeBibleFile';

const VERSES = [{ book: 'John', chapter: 11, verse: 35, text: 'Jesus wept.' }];

function install(bundled: string[], present: string[] = []) {
  const paths = { appRoot: tempFolder(), userData: tempFolder() };
  const fill = (root: string, names: string[], content: string) => {
    const folder = join(root, 'data', 'bibles');
    mkdirSync(folder, { recursive: true });
    for (const name of names) {
      const path = join(folder, name);
      if (name.endsWith('.sqlite')) writeBibleFile(path, { name: content }, VERSES);
      else writeFileSync(path, content);
    }
    return folder;
  };
  return {
    paths,
    source: fill(paths.appRoot, bundled, 'bundled'),
    folder: fill(paths.userData, present, 'own'),
  };
}

it('copies only the default Bible before the window opens, replacing an unfinished copy', () => {
  const { paths, folder } = install(
    ['ASV.sqlite', 'kjv.sqlite'],
    ['kjv.sqlite.partial', 'ASV.sqlite.partial'],
  );
  ensureUserBibles(paths);
  // Both leftovers are gone. ASV waits for the background step, and the default is recognised in
  // lower case too.
  expect(readdirSync(folder)).toEqual(['kjv.sqlite']);
});

it('copies whatever there is when the bundle lacks the default', () => {
  const { paths, folder } = install(['ASV.sqlite', 'YLT.sqlite']);
  ensureUserBibles(paths);
  expect(readdirSync(folder)).toEqual(['ASV.sqlite', 'YLT.sqlite']);
});

it("copies the rest past a failure, and never touches a Bible that's there or gives it another's log", async () => {
  const { paths, source, folder } = install(
    ['KJV.sqlite', 'KJV.sqlite-wal', 'ASV.sqlite', 'YLT.sqlite', 'YLT.sqlite-wal'],
    ['KJV.sqlite'],
  );
  // A folder cannot be copied as a file, so ASV fails at its log. The log goes before the
  // database, so no ASV.sqlite arrives to mark that Bible present.
  mkdirSync(join(source, 'ASV.sqlite-wal'));
  const copied: string[] = [];

  await seedRemainingBibles(paths, (name) => copied.push(name));

  expect(copied).toEqual(['YLT.sqlite']);
  // KJV was there already, so the bundle's log for it stays behind: beside another database it
  // would be taken for its own.
  expect(readdirSync(folder)).toEqual(['KJV.sqlite', 'YLT.sqlite', 'YLT.sqlite-wal']);
  expect(readFileSync(join(folder, 'KJV.sqlite'), 'latin1')).toContain('own');
});

it('makes writable copies of a read-only bundle, or they could not be flushed', async () => {
  const names = ['KJV.sqlite', 'YLT.sqlite'];
  const { paths, source, folder } = install(names);
  for (const name of names) chmodSync(join(source, name), 0o444);

  ensureUserBibles(paths);
  await seedRemainingBibles(paths, () => {});

  // The owner's write bit. KJV came through the synchronous copy and YLT through the background
  // one, so both ways are checked.
  expect(names.map((name) => statSync(join(folder, name)).mode & 0o200)).toEqual([0o200, 0o200]);
});

it.each([
  ['empty', () => Buffer.alloc(0)],
  ['cut off', (file: Buffer) => file.subarray(0, 4096)],
  ['full of zeros', (file: Buffer) => Buffer.alloc(file.length)],
])('replaces a bundled Bible that is %s, with its log', (_damage, damage) => {
  const { paths, folder } = install(['KJV.sqlite'], ['KJV.sqlite', 'OWN.sqlite']);
  const file = join(folder, 'KJV.sqlite');
  writeFileSync(file, damage(readFileSync(file)));
  writeFileSync(`${file}-wal`, 'of the old file');
  writeFileSync(join(folder, 'OWN.sqlite'), '');

  ensureUserBibles(paths);

  // The bundle has no log to put in place of the stale one, so it must be gone. OWN is empty as
  // well but not in the bundle, so it is left alone.
  expect(readdirSync(folder)).toEqual(['KJV.sqlite', 'OWN.sqlite']);
  expect(readFileSync(file, 'latin1')).toContain('Jesus wept.');
});
