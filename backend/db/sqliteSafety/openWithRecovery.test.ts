/*
 * Runs recovery against real files, damaged in different ways, and checks which data opens, what
 * is reported and what is left on disk. The history gives the live file and each backup a
 * different set of titles, so the titles that open reveal their source. Most cases use the policy
 * that protects data; the timeline policy appears where the two must differ.
 */
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { damagePageOf, overwriteWithJunk } from '../testing/damage';
import { hasAnyTable, openWalConnection } from './connection';
import { openWithRecovery, type RecoveryOptions } from './openWithRecovery';
import { KEEP_DATA_RECOVERY, TIMELINE_RECOVERY } from './recoveryPolicy';
import { backupPath, type SqliteFileSet } from './sqliteFiles';
import { songFile, titlesIn } from './testing/songFile';

function open(files: SqliteFileSet, options: Partial<RecoveryOptions<true>> = {}) {
  const opened = openWithRecovery({
    files,
    check: 'full',
    policy: KEEP_DATA_RECOVERY,
    // Without a wait, a locked file fails at once instead of holding up the test.
    openConnection: (path) => openWalConnection(path, ['busy_timeout = 0']),
    inspectBackup: (probe) => hasAnyTable(probe) || null,
    // Opening a missing path creates a file without tables, which is how a lost database is
    // recognised.
    isLost: (db) => !hasAnyTable(db),
    ...options,
  });
  onTestFinished(() => void opened.db.close());
  return opened;
}

/** Generation 1 holds Abide, generation 0 also Bless, and the live file also Crown. */
function withHistory() {
  const file = songFile();
  for (const title of ['Abide', 'Bless']) {
    file.add(title);
    file.backUp();
  }
  file.add('Crown');
  return file;
}

/**
 * Both words must have the same length, so that the page keeps its layout and only the text is
 * wrong.
 */
const respell = (from: string, to: string) => (page: Buffer) => page.write(to, page.indexOf(from));

describe('a damaged file', () => {
  it.each([
    ['junk', overwriteWithJunk],
    ['a shredded table', (path: string) => damagePageOf(path, 'songs', (page) => page.fill(0xff))],
  ])('of %s is kept aside, byte for byte, and the newest backup opens', (_, damage) => {
    const { files, namesWith } = withHistory();
    damage(files.db);
    const damaged = readFileSync(files.db);

    const opened = open(files);

    expect(opened).toMatchObject({
      outcome: 'restored-from-backup',
      setAside: true,
      restored: { generation: 0 },
    });
    expect(titlesIn(opened.db)).toEqual(['Abide', 'Bless']);
    expect(namesWith('db.corrupt-').map((name) => readFileSync(join(files.dir, name)))).toEqual([damaged]);
  });

  it('falls back past a damaged backup, and starts empty when none is left', () => {
    const { files } = withHistory();
    for (const path of [files.db, backupPath(files, 0)]) overwriteWithJunk(path);
    const older = open(files);
    expect(titlesIn(older.db)).toEqual(['Abide']);
    older.db.close();

    // Generation 0 is still junk from the first round, so no usable backup remains.
    for (const path of [files.db, backupPath(files, 1)]) overwriteWithJunk(path);
    expect(open(files)).toMatchObject({ outcome: 'started-empty', setAside: true });
  });

  it('is repaired in place when only an index is wrong', () => {
    const { files, namesWith } = withHistory();
    // The index now says "Crowd" while the row still says "Crown"; rebuilding it from the table
    // loses nothing.
    damagePageOf(files.db, 'by_title', respell('Crown', 'Crowd'));

    const opened = open(files);

    expect(opened.outcome).toBe('repaired');
    expect(titlesIn(opened.db)).toEqual(['Abide', 'Bless', 'Crown']);
    expect(namesWith('corrupt')).toEqual([]);
  });

  it('stays in use when it cannot be repaired but every row reads', () => {
    const { files } = withHistory();
    // The table now holds "Bless" twice, so rebuilding the unique index fails. The timeline policy
    // passes that error on, while the other one goes on to read the rows and keeps the file.
    damagePageOf(files.db, 'songs', respell('Crown', 'Bless'));

    expect(() => open(files, { policy: TIMELINE_RECOVERY })).toThrow(/UNIQUE/);
    expect(open(files)).toMatchObject({ outcome: 'kept-as-is', checked: false });
  });

  it('is restored from a backup whose index is wrong, without writing to that backup', () => {
    const { files } = withHistory();
    // The index is rebuilt on the staged copy, so generation 0 is usable while its own bytes stay
    // the same.
    damagePageOf(backupPath(files, 0), 'by_title', respell('Bless', 'Blest'));
    const backup = readFileSync(backupPath(files, 0));
    overwriteWithJunk(files.db);

    expect(open(files).restored?.generation).toBe(0);
    expect(readFileSync(backupPath(files, 0))).toEqual(backup);
  });

  it('waits for an unreadable newest backup rather than lose songs to an older one', () => {
    const { files, namesWith } = withHistory();
    overwriteWithJunk(files.db);
    rmSync(backupPath(files, 0));
    // A folder in the backup's place gives a read error rather than corruption. The strict policy
    // stops there, and the timeline policy falls back on generation 1.
    mkdirSync(backupPath(files, 0));

    expect(() => open(files)).toThrow('A backup of library.db could not be read; nothing was changed');
    expect([...namesWith('corrupt'), ...namesWith('restore-tmp')]).toEqual([]);
    expect(open(files, { policy: TIMELINE_RECOVERY }).restored?.generation).toBe(1);
  });

  it('that cannot be moved aside is left alone, and its checked backup is used on the next try', () => {
    const { files } = withHistory();
    overwriteWithJunk(files.db);
    // Fixes the time stamp in the quarantine name, so that a folder can occupy that name and block
    // the move.
    vi.setSystemTime('2026-11-10T14:03:22.123Z');
    onTestFinished(() => void vi.useRealTimers());
    const obstacle = `${files.db}.corrupt-2026-11-10T14-03-22-123Z`;
    mkdirSync(obstacle);

    expect(() => open(files)).toThrow();
    expect(readFileSync(files.db, 'utf8')).toMatch(/^not a database/);

    rmSync(obstacle, { recursive: true });
    // With generation 0 gone, staging afresh would yield only "Abide". Getting "Bless" as well
    // proves that the copy staged by the first try was used.
    rmSync(backupPath(files, 0));
    expect(titlesIn(open(files).db)).toEqual(['Abide', 'Bless']);
  });
});

it('restores a file that went missing, and keeps only the last three it replaced', () => {
  const { files, namesWith } = withHistory();

  // Each round replaces the empty file that the open has just made, so five rounds would leave
  // five replaced files if none were removed.
  for (let round = 0; round < 5; round++) {
    rmSync(files.db);
    const opened = open(files);
    expect(opened).toMatchObject({ outcome: 'restored-from-backup', setAside: false });
    opened.db.close();
  }
  expect(namesWith('.replaced-')).toHaveLength(3);
});

it('never moves a file that is only locked', () => {
  const { files, namesWith } = withHistory();
  // A lock is not corruption, so the open must throw and leave the file in place, with all three
  // titles there once the holder lets go.
  const holder = openWalConnection(files.db, ['locking_mode = EXCLUSIVE']).exec('BEGIN EXCLUSIVE');

  expect(() => open(files)).toThrow(/locked/);

  holder.close();
  expect(namesWith('corrupt')).toEqual([]);
  expect(titlesIn(open(files).db)).toEqual(['Abide', 'Bless', 'Crown']);
});
