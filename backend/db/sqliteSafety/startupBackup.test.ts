/*
 * Runs the launch sequence against real SQLite files in a temporary folder. Each launch opens the
 * songs database, lets it be backed up and closes it again, and the tests then read the backups,
 * the state file and the pending outcomes. The unclean-quit flag lives in a module variable and
 * lasts over several launches, so it is put back after each test.
 */
import { existsSync, mkdirSync, readFileSync, statSync, utimesSync } from 'node:fs';
import { afterEach, expect, it } from 'vitest';
import { damagePageOf, overwriteWithJunk } from '../testing/damage';
import { openWalConnection } from './connection';
import { acknowledgeOpenOutcomes, pendingLibraryOpenOutcomes } from './openOutcomes';
import { backupPath, existingBackupPaths, type SqliteFileSet } from './sqliteFiles';
import { noteLastQuitWasUnclean, openWithStartupBackup } from './startupBackup';
import { songFile, titlesIn } from './testing/songFile';

function launch(files: SqliteFileSet, openConnection = openWalConnection) {
  const { db, outcome } = openWithStartupBackup(files, openConnection, {
    database: 'songs',
    userTables: ['songs'],
  });
  db.close();
  return outcome;
}

const history = (files: SqliteFileSet) => existingBackupPaths(files).map((path) => titlesIn(path).join(''));

afterEach(() => noteLastQuitWasUnclean(false));

it('refreshes the newest backup at each launch, but moves history only once a day', () => {
  const { files, add } = songFile();
  // The first launch writes a, the second moves it to generation 1 because that place is empty,
  // and the third only refreshes the newest, as generation 1 is still young: ab is overwritten.
  for (const title of 'abc') {
    add(title);
    launch(files);
  }
  expect(history(files)).toEqual(['abc', 'a']);

  const yesterday = new Date(Date.now() - 25 * 3_600_000);
  utimesSync(backupPath(files, 1), yesterday, yesterday);
  // The flag rules out the stamp shortcut, so a snapshot is really taken and compared; equal bytes
  // must not rotate, even with generation 1 over a day old.
  noteLastQuitWasUnclean(true);
  launch(files);
  expect(history(files)).toEqual(['abc', 'a']);

  add('d');
  launch(files);
  expect(history(files)).toEqual(['abcd', 'abc', 'a']);
});

it('takes no snapshot of files that have not changed since the last launch', () => {
  const { files, add } = songFile();
  add('a');
  launch(files);
  const statePath = `${backupPath(files, 0)}.state`;
  const state = readFileSync(statePath, 'utf8');

  // With this in the way a snapshot would fail, and the stamp would be forgotten.
  mkdirSync(`${backupPath(files, 0)}.tmp`);
  launch(files);
  expect(readFileSync(statePath, 'utf8')).toBe(state);

  add('b');
  expect(launch(files)).toBe('opened');
  // The backup fails but the launch does not, and the emptied state makes the next launch try
  // again.
  expect(readFileSync(statePath, 'utf8')).toBe('{}');
});

it('never lets an empty database push out a backup that holds songs', () => {
  const { files, add, edit } = songFile();
  add('a');
  launch(files);
  const written = statSync(backupPath(files, 0)).mtimeMs;

  edit((db) => db.exec('DELETE FROM songs'));
  launch(files);

  expect(statSync(backupPath(files, 0)).mtimeMs).toBe(written);
  expect(existsSync(backupPath(files, 1))).toBe(false);
});

it('owes the full check to the next launch when the one after a crash could not open the file', () => {
  const { files, add } = songFile();
  add('Crown');
  // Only the index entry changes, not the row, which the quick check lets pass and the full one
  // finds.
  damagePageOf(files.db, 'by_title', (page) => page.write('Crowd', page.indexOf('Crown')));
  expect(launch(files)).toBe('opened');

  noteLastQuitWasUnclean(true);
  // A folder cannot be opened as a database: a failure without damage, after which the check is
  // still owed.
  expect(() => launch(files, () => openWalConnection(files.dir))).toThrow();
  expect(pendingLibraryOpenOutcomes()).toMatchObject([{ outcome: 'unavailable' }]);

  noteLastQuitWasUnclean(false);
  expect(launch(files)).toBe('repaired');
  expect(pendingLibraryOpenOutcomes()).toEqual([]);
});

it('repeats an outcome until the page acknowledges it', () => {
  const { files } = songFile();
  overwriteWithJunk(files.db);
  launch(files);

  const told = [{ database: 'songs', outcome: 'started-empty', setAside: true }];
  expect([pendingLibraryOpenOutcomes(), pendingLibraryOpenOutcomes()]).toEqual([told, told]);
  acknowledgeOpenOutcomes();
  expect(pendingLibraryOpenOutcomes()).toEqual([]);
});
