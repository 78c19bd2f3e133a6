/*
 * These tests run the two sync ledgers, and the body version record beside them, against real
 * SQLite files instead of mocks. Both ledgers open the same path, which is set anew before each
 * test, so a test can write through one connection and check the result through another. The
 * library part covers binding, bases, upgrades and failure reports. The timeline part covers
 * sharing the file, atomic writes and list order. The last two tests cover starting over from a
 * damaged file and noticing that this build reads more than the recorded one.
 */
import { mkdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { overwriteWithJunk } from '@backend/db/testing/damage';
import { tempFolder } from '@backend/testing/tempFolder';
import Database from 'better-sqlite3';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { bodyVersionCeilingRose, decodeBodyVersions, encodeBodyVersions } from './bodyVersionSnapshot';
import { LibrarySyncStateDb } from './LibrarySyncStateDb';
import { TimelineSyncStateDb } from './TimelineSyncStateDb';
import { aSyncRow } from './testing/aSyncRow';

/**
 * hasOmittedScripture is true so that its trip through an INTEGER column (true to 1 and back) gets
 * tested. schemaVersion is not stored at all: fromStored puts TIMELINE_SCHEMA_VERSION in, so the 1
 * here has to match that constant.
 */
const entry = {
  timelineId: 't1',
  schemaVersion: 1,
  revision: 3,
  contentHash: 'aa',
  serviceDate: '2026-09-06',
  title: 'September 6, 2026',
  itemCount: 1,
  slideCount: 2,
  byteSize: 30,
  hasOmittedScripture: true,
  createdAt: null,
  updatedAt: null,
  deletedAt: null,
};

let dbPath: string;

beforeEach(() => {
  // syncDatabase remembers opened paths for as long as the module lives, so a path reused from an
  // earlier test would skip openOrBeginAnew.
  dbPath = join(tempFolder(), 'data', 'sync.db');
});

function openLibrary() {
  const ledger = new LibrarySyncStateDb(dbPath);
  // Closing waits for the end of the test, so a test may hold several connections to the one file.
  onTestFinished(() => ledger.close());
  return ledger;
}

function openTimeline() {
  const ledger = new TimelineSyncStateDb(dbPath);
  onTestFinished(() => ledger.close());
  return ledger;
}

describe('the library ledger', () => {
  it('moves a row on, keeping what is not given and clearing what is null', () => {
    const ledger = openLibrary();
    const row = aSyncRow('a', {
      itemId: 'cloud-a',
      lastError: 'STORAGE_FULL',
      conflictOf: 'other',
      nextRetryAt: 9,
    });
    ledger.upsert(row);

    ledger.markState('song', 'a', 'dirty', { lastError: null, conflictAnnounced: true });
    // No row has this id, and the empty list below shows that markState does not create one.
    ledger.markState('song', 'nobody', 'error');

    expect(ledger.getByItemId('cloud-a')).toEqual({
      ...row,
      lastError: null,
      conflictAnnounced: true,
      updatedAt: expect.any(Number),
    });
    expect(ledger.listByState('error')).toEqual([]);
  });

  it('binds a cloud item to one row only, and leaves both rows alone when a second asks for it', () => {
    const ledger = openLibrary();
    ledger.upsert(aSyncRow('a', { itemId: 'x' }));
    ledger.upsert(aSyncRow('b'));
    ledger.upsert(aSyncRow('c'));

    // The refused upsert also asked for the state 'synced'. Had any of it been written, b would be
    // missing from the dirty rows.
    expect(() => ledger.upsert(aSyncRow('b', { itemId: 'x', state: 'synced' }))).toThrow('UNIQUE');
    expect(ledger.listByState('dirty').map(({ localId }) => localId)).toEqual(['a', 'b', 'c']);
  });

  it('removes a base with its row', () => {
    const ledger = openLibrary();
    const base = { kind: 'song', localId: 'a', itemId: 'x', revision: 2, body: '{}' };
    ledger.upsert(aSyncRow('a'));
    ledger.setBase({ ...base, revision: 1 });
    // The second call replaces the base of the first, so revision 2 is read back and not 1.
    ledger.setBase(base);
    expect(ledger.getBase('song', 'a')).toEqual(base);

    ledger.deleteByLocalId('song', 'a');
    expect([ledger.getBase('song', 'a'), ledger.getByLocalId('song', 'a')]).toEqual([null, null]);
  });

  it('takes over a file of an earlier version', () => {
    openLibrary().upsert(aSyncRow('a'));
    const older = new Database(dbPath);
    // Dropping the column imitates a file from before it existed. Opening has to add it again,
    // with null for the rows already there.
    older.exec('ALTER TABLE library_sync_state DROP COLUMN next_retry_at');
    older.close();

    expect(openLibrary().getByLocalId('song', 'a')).toEqual(aSyncRow('a'));
  });

  it('reports an item that is given up once, and not one that the role refuses', () => {
    const report = vi.spyOn(console, 'error').mockImplementation(() => {});
    const ledger = openLibrary();
    for (const id of ['a', 'b', 'c']) ledger.upsert(aSyncRow(id));

    ledger.markState('song', 'a', 'error', { lastError: 'ROLE_FORBIDDEN' });
    ledger.markState('song', 'b', 'storage_full');
    expect(report).not.toHaveBeenCalled();

    // Both states are terminal, so the move from too_large to error is no new failure and the two
    // calls give one report.
    ledger.markState('song', 'c', 'too_large', { lastError: 'BODY_TOO_LARGE' });
    ledger.markState('song', 'c', 'error');
    expect(report).toHaveBeenCalledOnce();
  });
});

describe('the timeline ledger', () => {
  it('shares the file with the library and survives a restart', () => {
    const library = openLibrary();
    // The same name in both modules must not collide: the timeline stores its own under
    // 'timeline.currentRevision'.
    library.setKv('currentRevision', 'of the library');
    const ledger = openTimeline();
    expect(ledger.read()).toMatchObject({ currentRevision: 0, currentTimelineId: null, lastPullAt: null });

    ledger.write({ currentRevision: 7, currentTimelineId: 't1', lastError: 'STORAGE_FULL', lastPullAt: 5 }, [
      entry,
    ]);
    // Null is stored as empty text, which read() turns back into null. Fields that are not named
    // keep their values.
    ledger.write({ lastError: null });

    expect(openTimeline().read()).toMatchObject({
      currentRevision: 7,
      currentTimelineId: 't1',
      lastError: null,
      lastPullAt: 5,
    });
    expect(openTimeline().getEntry('t1')).toEqual(entry);
    expect(library.getKv('currentRevision')).toBe('of the library');
  });

  it('writes all of a manifest or nothing', () => {
    const ledger = openTimeline();
    // Object.assign gets a null title past the type checker, so that the database is what refuses
    // it.
    const broken = Object.assign({ ...entry, timelineId: 't2' }, { title: null });

    // The revision and the valid entry are written before the broken one fails, so finding neither
    // afterwards proves the rollback.
    expect(() => ledger.write({ lastSeenSeatRevision: 9 }, [entry, broken])).toThrow('NOT NULL');
    expect(ledger.read().lastSeenSeatRevision).toBe(0);
    expect(ledger.getEntry('t1')).toBeNull();
  });

  it('lists the newest service first, without deleted ones', () => {
    const ledger = openTimeline();
    ledger.write({}, [
      entry,
      { ...entry, timelineId: 't2', serviceDate: '2026-09-13' },
      { ...entry, timelineId: 't3', deletedAt: '2026-09-14T00:00:00Z' },
    ]);

    expect(ledger.listLive().map(({ timelineId }) => timelineId)).toEqual(['t2', 't1']);
  });
});

it('begins anew in place of a damaged file, for the whole program', () => {
  // The junk is written before any ledger has opened the path, so the folder has to be made here.
  mkdirSync(dirname(dbPath));
  overwriteWithJunk(dbPath);

  // Only this first open may replace the file. If a later one did so too, the row of a would be
  // gone at the end.
  openLibrary().upsert(aSyncRow('a'));
  openTimeline().write({ boundSeatId: 'hall' });
  expect(openLibrary().getByLocalId('song', 'a')).not.toBeNull();
});

// A kind missing from the record counts as 0, so 'song:3' still gives true through slide, 1 > 0.
// 'song:x' decodes to NaN, and 2 > NaN is false. Null decodes to no kinds at all, so every current
// one has risen.
it.each([
  ['preset:1,slide:1,song:2', false],
  ['preset:1,slide:1,song:1', true],
  ['song:3', true],
  ['preset:1,slide:1,song:x', false],
  [null, true],
])('reads everything again when this build understands more than %s (%s)', (stored, rose) => {
  expect(bodyVersionCeilingRose(decodeBodyVersions(stored), { song: 2, slide: 1, preset: 1 })).toBe(rose);
  expect(encodeBodyVersions({ song: 2, slide: 1, preset: 1 })).toBe('preset:1,slide:1,song:2');
});
