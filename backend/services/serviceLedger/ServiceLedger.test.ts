/*
 * Exercises ServiceLedger and its stores on a database file in a temporary folder, with a faked
 * clock. launch() and quit() stand for runs of the program, and launching again without quit()
 * plays a crash. onDisk() reads the table apart from the ledger, which tells a written row from
 * one that still waits.
 */
import { existsSync, mkdirSync, readFileSync, rmdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { openWalConnection, withCopy } from '@backend/db/sqliteSafety/connection';
import { tempFolder } from '@backend/testing/tempFolder';
import type { PlanItemRow } from '@shared/serviceLedger/planItem';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ServiceLedger } from './ServiceLedger';

const HOUR = 60 * 60_000;
const SUNDAY = Date.UTC(2026, 2, 1, 10);

let path: string;
let open: ServiceLedger[];

beforeEach(() => {
  vi.useFakeTimers({ now: SUNDAY });
  path = join(tempFolder(), 'data', 'service_ledger.db');
  open = [];
});

afterEach(() => {
  for (const ledger of open) ledger.endOfRun();
  vi.useRealTimers();
});

const launch = () => {
  const ledger = new ServiceLedger(path);
  open.push(ledger);
  return ledger;
};
const quit = (ledger: ServiceLedger) => {
  open.splice(open.indexOf(ledger), 1);
  ledger.endOfRun();
};

const song = (more: Partial<PlanItemRow> = {}): PlanItemRow => ({
  itemId: 'song',
  groupId: 'song',
  sectionScope: null,
  state: 'ACTIVE',
  firstActiveWallMs: SUNDAY,
  lastActiveWallMs: null,
  coverage: null,
  ...more,
});

const onDisk = () =>
  withCopy(path, 'read', (db) =>
    db.prepare('SELECT state, coverage, set_by AS setBy, aired_child_ids AS aired FROM plan_items').all(),
  );

describe('the file', () => {
  const edit = (sql: string) => openWalConnection(path).exec(sql).close();

  // 4 is above the schema version 3 that the ledger reports, the repeated text is no SQLite file,
  // and the new additions table lacks the payload and wall_ms columns.
  it.each([
    ['another version wrote', () => edit("UPDATE meta SET value = '4' WHERE key = 'schemaVersion'")],
    ['is no database', () => writeFileSync(path, 'random bytes '.repeat(1000))],
    ['has other tables', () => edit('DROP TABLE additions; CREATE TABLE additions (id)')],
  ])('starts empty when it %s', (_what, damage) => {
    const before = launch();
    before.planItems.upsertPlanItem(song());
    quit(before);
    damage();

    const ledger = launch();
    expect(ledger.load()).toMatchObject({ schemaVersion: 3, savedAtWallMs: null, planItems: [] });
    expect(ledger.planItems.upsertPlanItem(song())).toBe(true);
  });

  it('of the version before keeps its rows', () => {
    const before = launch();
    before.planItems.upsertPlanItem(song({ setBy: 'auto' }));
    quit(before);
    // Turns the file back into version 2, without aired_child_ids.
    edit(
      "ALTER TABLE plan_items DROP COLUMN aired_child_ids; UPDATE meta SET value = '2' WHERE key = 'schemaVersion'",
    );

    // With the column empty the field is left out of the row, so it equals the song as it was
    // written.
    expect(launch().readPlanItems()).toEqual([song({ setBy: 'auto' })]);
    expect(launch().readPlanItems()).toHaveLength(1);
  });

  it('is kept when the computer, not the file, is at fault', () => {
    const before = launch();
    before.planItems.upsertPlanItem(song());
    quit(before);
    // A folder in the place of the write-ahead log keeps SQLite from opening the database, while
    // the file itself is unharmed.
    mkdirSync(`${path}-wal`);

    expect(() => new ServiceLedger(path)).toThrow(/unable to open/);
    rmdirSync(`${path}-wal`);
    expect(launch().readPlanItems()).toHaveLength(1);
  });
});

describe('a plan item', () => {
  it('is written at once when its state changes, and its progress at most every 30 seconds', () => {
    const { planItems } = launch();
    const report = (coverage: number, state: PlanItemRow['state'] = 'ACTIVE') =>
      planItems.upsertPlanItem(song({ coverage, state }));

    expect(report(0.1)).toBe(true);
    // 0.2 starts the timer at 0 s. 0.3 takes its place at 20 s without restarting it, so the file
    // holds 0.1 until 0.3 is written at 30 s.
    expect(report(0.2)).toBe(false);
    vi.advanceTimersByTime(20_000);
    expect(report(0.3)).toBe(false);
    expect(onDisk()).toMatchObject([{ coverage: 0.1 }]);
    vi.advanceTimersByTime(10_000);
    expect(onDisk()).toMatchObject([{ coverage: 0.3 }]);

    report(0.4);
    // The change to DONE throws away the waiting 0.4; otherwise that older row would be back after
    // 30 seconds.
    expect(report(0.9, 'DONE')).toBe(true);
    vi.advanceTimersByTime(60_000);
    expect(onDisk()).toMatchObject([{ coverage: 0.9, state: 'DONE' }]);
  });

  it("keeps the operator's mark from an older report of the follower", () => {
    const { planItems } = launch();
    planItems.upsertPlanItem(song());
    planItems.upsertPlanItem(song({ coverage: 0.5 }));

    // The setBy passed here gives way to 'user', and an empty list is stored as '[]', not as NULL.
    planItems.setPlanItemStateByUser(song({ state: 'DONE', setBy: 'follower', airedChildIds: [] }));
    vi.advanceTimersByTime(60_000);
    expect(onDisk()).toEqual([{ state: 'DONE', coverage: null, setBy: 'user', aired: '[]' }]);

    planItems.upsertPlanItem(song({ state: 'PARTIAL' }));
    expect(onDisk()).toMatchObject([{ state: 'PARTIAL', setBy: 'user' }]);
  });

  it('reaches a page that reloads, and the next launch, with its latest progress', () => {
    const ledger = launch();
    ledger.planItems.upsertPlanItem(song({ airedChildIds: ['a'] }));
    // Same state as before, so this row only waits; load() has to bring it in all the same, and
    // quit() the next one.
    ledger.planItems.upsertPlanItem(song({ airedChildIds: ['a', 'b'] }));
    expect(ledger.load().planItems).toMatchObject([{ airedChildIds: ['a', 'b'] }]);

    ledger.planItems.upsertPlanItem(song({ airedChildIds: ['a', 'b', 'c'] }));
    quit(ledger);
    expect(launch().load().planItems).toMatchObject([{ airedChildIds: ['a', 'b', 'c'] }]);
  });

  it('is forgotten by the next Sunday, when the service may be used again', () => {
    const before = launch();
    before.planItems.upsertPlanItem(song({ lastActiveWallMs: SUNDAY }));
    before.planItems.upsertPlanItem(song({ itemId: 'later', lastActiveWallMs: SUNDAY + 7 * 24 * HOUR }));

    vi.setSystemTime(SUNDAY + 7 * 24 * HOUR);
    // Reading hides the outdated row without deleting it: two rows are still on disk after the
    // quit, and the next launch removes one.
    expect(before.readPlanItems()).toMatchObject([{ itemId: 'later' }]);
    quit(before);
    expect(onDisk()).toHaveLength(2);
    launch();
    expect(onDisk()).toHaveLength(1);
  });

  it('does not come back after the ledger was cleared', () => {
    const ledger = launch();
    ledger.planItems.upsertPlanItem(song());
    ledger.planItems.upsertPlanItem(song({ coverage: 0.5 }));

    // The waiting row and the remembered state both have to go: the first would return after 30
    // seconds, the second would make the next report answer false.
    ledger.clear();
    vi.advanceTimersByTime(60_000);

    expect(onDisk()).toEqual([]);
    expect(ledger.planItems.upsertPlanItem(song())).toBe(true);
  });
});

describe('a verse that was heard', () => {
  it('is kept by its reference, without a word of it', () => {
    const { additions } = launch();
    const spoken = { text: 'For God so loved', transcription: 'for god so loved' };
    // The id inside this entry wins over the row's id, while the other two entries have none and
    // take the row's. NaN, the empty slideId and the display text are left out, and members become
    // their count.
    additions.addAddition(
      'verse',
      {
        ...spoken,
        id: 'entry',
        verse_reference: { book: 'John', chapter: 3, verseStart: 16, verseEnd: 16, display: 'God so loved' },
        confidence: Number.NaN,
        slideId: '',
        version: 'KJV',
      },
      SUNDAY,
    );
    additions.addAddition('range', { ...spoken, kind: 'group', book: 'Luke', members: [1, 2] }, SUNDAY + 1);
    additions.addAddition('bare', null, SUNDAY + 2);

    expect(additions.readAll()).toEqual([
      {
        id: 'verse',
        wallMs: SUNDAY,
        payload: {
          id: 'entry',
          kind: 'flat',
          book: 'John',
          chapter: 3,
          verseStart: 16,
          verseEnd: 16,
          version: 'KJV',
        },
      },
      {
        id: 'range',
        wallMs: SUNDAY + 1,
        payload: { id: 'range', kind: 'group', book: 'Luke', memberCount: 2 },
      },
      { id: 'bare', wallMs: SUNDAY + 2, payload: { id: 'bare', kind: 'flat' } },
    ]);
    // The log is searched too, since fresh rows may be there and not yet in the main file. latin1
    // maps each byte to one character, so binary pages can be searched as text.
    for (const file of [path, `${path}-wal`].filter((name) => existsSync(name)))
      expect(readFileSync(file).toString('latin1')).not.toMatch(/so loved/i);
  });

  it('comes back after a crash for four hours, and not after a quit', () => {
    const crashed = launch();
    crashed.additions.addAddition('first', null, SUNDAY);
    crashed.additions.addAddition('second', null, SUNDAY + 2 * HOUR);
    crashed.followerEvents.appendFollowerEvent({ type: 'mode', payload: { mode: 'MUSIC' } });

    // One millisecond past four hours for the first verse, two hours and one millisecond for the
    // second.
    vi.setSystemTime(SUNDAY + 4 * HOUR + 1);
    expect(crashed.load().additions).toMatchObject([{ id: 'second' }]);
    const next = launch();
    expect(next.load().additions).toMatchObject([{ id: 'second' }]);
    // Quitting clears the verses but not the follower's events, which the last checks find until
    // they are over 14 days old.
    quit(next);
    expect(launch().load().additions).toEqual([]);

    expect(launch().followerEvents.getFollowerEvents(SUNDAY)).toMatchObject([
      { type: 'mode', wallMs: SUNDAY },
    ]);
    vi.setSystemTime(SUNDAY + 15 * 24 * HOUR);
    expect(launch().followerEvents.getFollowerEvents()).toEqual([]);
  });
});
