/*
 * Checks that an edit reaches the copies kept beside a database, and what happens to those it
 * cannot change. Each test starts from the same set: a junk backup, a sound one, a replaced file,
 * a staged one and two quarantined ones.
 */
import { copyFileSync, existsSync, readFileSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { overwriteWithJunk } from '../testing/damage';
import type { Connection } from './connection';
import { editKeptCopies, editKeptCopiesOrDelete } from './keptCopies';
import { backupPath, stagingPath } from './sqliteFiles';
import { songFile } from './testing/songFile';

const removeSecret = (db: Connection) => void db.exec("DELETE FROM songs WHERE title = 'secret'");
/**
 * Searches the raw bytes, since deleted text can linger in freed space where no query would find
 * it.
 */
const holdsSecret = (path: string) => readFileSync(path).includes('secret');

function withCopies() {
  const { files, add, backUp, namesWith } = songFile();
  add('secret');
  backUp();
  backUp();
  overwriteWithJunk(backupPath(files, 0));

  const copies = {
    replaced: `${files.db}.replaced-1`,
    staged: stagingPath(files),
    quarantined: `${files.db}.corrupt-1`,
    quarantinedWithLog: `${files.db}.corrupt-2`,
  };
  for (const path of Object.values(copies)) copyFileSync(files.db, path);
  // An empty log will do: the cleaning goes by the matching suffix and leaves such a pair alone.
  writeFileSync(`${files.wal}.corrupt-2`, '');

  return { files, namesWith, damaged: backupPath(files, 0), older: backupPath(files, 1), ...copies };
}

it('wipes every copy it safely can, keeps the rest, and leaves their ages alone', () => {
  const { files, namesWith, damaged, older, replaced, staged, quarantined, quarantinedWithLog } =
    withCopies();
  // Set in seconds but read back in milliseconds, hence 1_000_000 below.
  utimesSync(older, 1000, 1000);

  editKeptCopies(files, removeSecret, { onFailure: 'keep', includeQuarantined: true });

  expect([older, replaced, staged, quarantined].filter(holdsSecret)).toEqual([]);
  expect(holdsSecret(quarantinedWithLog)).toBe(true);
  expect(existsSync(damaged)).toBe(true);
  expect(statSync(older).mtimeMs).toBe(1_000_000);
  expect(namesWith('edit-tmp')).toEqual([]);
});

it('deletes a copy it cannot wipe when the owner prefers that', () => {
  const { files, damaged, older, replaced, staged, quarantined } = withCopies();

  editKeptCopiesOrDelete(files, removeSecret);

  expect(existsSync(damaged)).toBe(false);
  // Quarantined files are not visited under this policy, so that one still holds the text.
  expect([older, replaced, staged, quarantined].filter(holdsSecret)).toEqual([quarantined]);
});
