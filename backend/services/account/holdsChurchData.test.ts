/*
 * Runs holdsChurchData on real temporary folders and SQLite files, from an empty first launch
 * through one saved row to a database that cannot be opened.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import { tempFolder } from '../../testing/tempFolder';
import { holdsChurchData } from './holdsChurchData';

test('databases that a first launch left empty are no data, and ones that cannot be read are', () => {
  const folder = tempFolder();
  // The bin's name starts with a dot, so the media check passes over it.
  mkdirSync(join(folder, 'media-library', '.recently-deleted'), { recursive: true });
  expect(holdsChurchData(folder)).toBe(false);

  const db = new Database(join(folder, 'timeline.db'));
  db.exec('CREATE TABLE timeline_items (id)');
  expect(holdsChurchData(folder)).toBe(false);
  db.exec("INSERT INTO timeline_items VALUES ('verse')");
  db.close();
  expect(holdsChurchData(folder)).toBe(true);

  const damaged = tempFolder();
  // A folder in the database's place exists but cannot be opened as one, and the error is answered
  // with true.
  mkdirSync(join(damaged, 'library.db'));
  expect(holdsChurchData(damaged)).toBe(true);
});
