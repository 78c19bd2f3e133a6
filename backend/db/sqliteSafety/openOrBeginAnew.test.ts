/*
 * Checks that a replaceable database begins anew when its file is useless, but not when the system
 * merely fails to open it. Each test starts after one launch, so the file already holds one event.
 */
import { mkdirSync, readdirSync, rmdirSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { beforeEach, expect, it } from 'vitest';
import { damagePageOf, overwriteWithJunk } from '../testing/damage';
import { openWalConnection } from './connection';
import { openOrBeginAnew } from './openOrBeginAnew';

let folder: string;
let path: string;

beforeEach(() => {
  folder = tempFolder();
  path = join(folder, 'queue.db');
  launch();
});

/** Answers what the file still held, and adds to it. */
function launch(): unknown[] {
  const db = openOrBeginAnew(path, {
    createTables: (db) =>
      void db.exec(
        'CREATE TABLE IF NOT EXISTS events (name); CREATE INDEX IF NOT EXISTS by_name ON events (name)',
      ),
  });
  const held = db.prepare('SELECT name FROM events').pluck().all();
  db.exec("INSERT INTO events VALUES ('an event')");
  db.close();
  return held;
}

// In the last case the existing table satisfies IF NOT EXISTS, and it is the index on the absent
// name column that fails. The policy counts that as damage.
it.each([
  ['junk', () => overwriteWithJunk(path)],
  ['a damaged page', () => damagePageOf(path, 'events', (page) => page.fill(0x5a))],
  ['other tables', () => openWalConnection(path).exec('DROP TABLE events; CREATE TABLE events (id)').close()],
])('sets a file of %s aside and begins anew, and keeps only the newest such copy', (_, damage) => {
  expect(launch()).toHaveLength(1);

  // Two rounds are needed, as one would leave a single copy even if older ones were never removed.
  for (let time = 0; time < 2; time++) {
    damage();
    expect(launch()).toEqual([]);
    expect(launch()).toHaveLength(1);
  }
  expect(readdirSync(folder).filter((name) => name.startsWith('queue.db.corrupt-'))).toHaveLength(1);
});

it('keeps the file when the computer is at fault', () => {
  // A folder where the log belongs makes the open fail without any corruption, so the file must
  // stay where it is.
  mkdirSync(`${path}-wal`);
  expect(launch).toThrow(/unable to open/);

  rmdirSync(`${path}-wal`);
  expect(launch()).toHaveLength(1);
});
