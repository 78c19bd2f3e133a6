/*
 * Exercises ServiceRecordStore against real files in a temporary folder that is new for each test.
 * Stores made by launch share that folder, so a second store with another launch id stands for a
 * restart of the program. Most tests send slides through append, end the service with finalize,
 * and then compare the replies with the JSON read straight from disk. Times are minutes counted
 * from one fixed morning, which keeps the expected starts and ends easy to work out.
 */
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import type { AppendRequest } from '@shared/bridge/serviceRecord';
import type { ServiceRecord, SnapshotItem, TimelineSnapshot } from '@shared/serviceRecord/serviceRecord';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ServiceRecordStore } from './ServiceRecordStore';

/**
 * Months count from zero, so this is 1 March 2026 at 10:00 local time. Local time matters because
 * the record's localDate is expected to be 2026-03-01.
 */
const SUNDAY = new Date(2026, 2, 1, 10).getTime();
/**
 * Three distinct keys of sixteen characters. Tests send overlapping slices of them to show that a
 * shared key is kept once.
 */
const KEYS = ['a', 'b', 'c'].map((digit) => digit.repeat(16));

let dir: string;

beforeEach(() => {
  dir = join(tempFolder(), 'service-records');
});

/**
 * Two calls without an id count as the same launch, so the second store does not treat the first
 * one's open record as stale.
 */
const launch = (launchId = 'first', maxAiredEntries?: number) =>
  new ServiceRecordStore({ dir, launchId, maxAiredEntries });

const airing = (slideId: string, minute: number, more: Omit<AppendRequest, 'entry'> = {}): AppendRequest => ({
  entry: { at: SUNDAY + minute * 60_000, slideId, groupId: null, kind: 'slide' },
  ...more,
});

/** A running order such as "song:g1 sermon:g2". */
const orderOf = (sketch: string, takenAt = SUNDAY): TimelineSnapshot => ({
  takenAt,
  items: sketch.split(' ').map((item) => {
    const [kind, id = ''] = item.split(':');
    return { id, kind: kind as SnapshotItem['kind'], title: id, slideCount: 1 };
  }),
});

const ending = (minute: number) => ({ endedAt: SUNDAY + minute * 60_000, endReason: 'quiet' as const });
/**
 * Reads the folder without going through the store, so a change that stayed in memory does not
 * pass for a saved one. It parses every file, so it only suits a folder where each one is valid
 * JSON.
 */
const stored = (): ServiceRecord[] =>
  readdirSync(dir).map((name) => JSON.parse(readFileSync(join(dir, name), 'utf8')));
const airedIn = (record: ServiceRecord | null | undefined) => record?.aired.map(({ slideId }) => slideId);

describe('while a service runs', () => {
  it('keeps each slide on disk as it airs, but not one that is shown again in its place', async () => {
    const store = launch();

    // The four calls are made without waiting for one another, so this also relies on the store's
    // queue to keep their order. The index serves as the minute. The last "a" counts again because
    // "b" aired in between.
    const replies = await Promise.all(['a', 'a', 'b', 'a'].map((id, at) => store.append(airing(id, at))));

    expect(replies.map(({ appended, dropped }) => [appended, dropped])).toEqual([
      [true, false],
      [false, false],
      [true, false],
      [true, false],
    ]);
    expect(stored()).toMatchObject([{ status: 'open', localDate: '2026-03-01', startedAt: SUNDAY }]);
    expect(airedIn(stored()[0])).toEqual(['a', 'b', 'a']);
  });

  it('keeps only the words of what a loop shows by itself, and begins no service with it', async () => {
    const store = launch();
    const byItself = { isByItself: true, checkRunKeys: KEYS };
    // With no record open, append returns before it creates one, so these keys are not kept.
    expect(await store.append(airing('loop', 0, byItself))).toMatchObject({ recordId: null });

    await store.append(airing('a', 1));
    await store.append(airing('loop', 2, byItself));
    expect(stored()).toMatchObject([{ aired: [{ slideId: 'a' }], checkRunKeys: KEYS }]);
  });

  it('still takes the words and the running order of a slide that no longer fits', async () => {
    // Room for one entry, so the second slide is refused while the rest of its request is still
    // saved.
    const store = launch('first', 1);
    await store.append(airing('a', 0, { checkRunKeys: KEYS.slice(0, 2) }));

    // The slice shares its first key with the one already stored: a, b and then b, c give a, b, c.
    const more = { checkRunKeys: KEYS.slice(1), snapshot: orderOf('song:g1'), uncheckedAiring: true };
    expect(await store.append(airing('b', 1, more))).toMatchObject({ appended: false, dropped: true });

    expect(stored()).toMatchObject([
      { checkRunKeys: KEYS, uncheckedAirings: 1, snapshot: { items: [{ id: 'g1' }] } },
    ]);
  });

  it('only ever adds to the running order, which is often cleared after a service', async () => {
    const store = launch();
    await store.append(airing('a', 0, { snapshot: orderOf('song:g1 sermon:g2'), teamId: 'grace' }));

    // The later order leads, and what it no longer holds follows: g3, g1 from the new one, then g2
    // from the old.
    await store.flush({ snapshot: orderOf('song:g3 song:g1', SUNDAY + 1) });
    const record = await store.open({ at: SUNDAY + 2, teamId: 'other' });

    expect(record.snapshot?.items.map(({ id }) => id)).toEqual(['g3', 'g1', 'g2']);
    expect(record.teamId).toBe('grace');
  });

  it('gives what began without an account to the church that signs in', async () => {
    const store = launch();
    await store.append(airing('a', 0, { teamId: null }));
    // The same slide again adds no entry, so the file is written here only because the team was
    // filled in.
    await store.append(airing('a', 1, { teamId: 'grace' }));
    expect(stored()).toMatchObject([{ teamId: 'grace', aired: [{ slideId: 'a' }] }]);
  });
});

describe('ending a service', () => {
  it('never ends before the last slide, and starts with whichever came first', async () => {
    const store = launch();
    await store.append(airing('a', 10));

    // The asked end, minute 5, lies before the slide at minute 10, so the end becomes minute 10,
    // or 600,000 ms. The given start is earlier than the first slide and wins.
    const record = await store.finalize({ ...ending(5), startedAt: SUNDAY, countsAsService: true });

    const sitting = { startedAt: SUNDAY, endedAt: SUNDAY + 600_000 };
    expect(record).toMatchObject({ ...sitting, status: 'finalized', sittings: [sitting] });
    // Nothing is open any more, so a second finalize answers null instead of ending the record
    // again.
    expect([await store.finalize(ending(20)), await store.flush()]).toEqual([null, { recordId: null }]);
  });

  it('joins the sittings of one service, also after a kill', async () => {
    const snapshot = orderOf('song:g1 scripture:v sermon:g2');
    const before = launch('first');
    await before.append(airing('a', 0, { snapshot, checkRunKeys: KEYS.slice(0, 2) }));
    await before.append(airing('b', 5));

    // The new launch id makes the first record stale. The next append ends it at its last slide,
    // minute 5, which gives the first sitting its end.
    const after = launch('second');
    // Reversed to show that the match does not depend on the order of the items.
    const items = snapshot.items.toReversed();
    await after.append(airing('b', 8, { snapshot: { ...snapshot, items }, checkRunKeys: KEYS.slice(1) }));
    await after.finalize({ ...ending(60), countsAsService: true });

    expect(await after.list({ status: 'finalized' })).toEqual(stored());
    expect(stored()).toMatchObject([
      {
        launchId: 'first',
        countsAsService: true,
        endReason: 'quiet',
        checkRunKeys: KEYS,
        sittings: [
          { startedAt: SUNDAY, endedAt: SUNDAY + 5 * 60_000 },
          { startedAt: SUNDAY + 8 * 60_000, endedAt: SUNDAY + 60 * 60_000 },
        ],
      },
    ]);
    // "b" stands twice because a repeat is only skipped within one open record, not where two
    // sittings are joined.
    expect(airedIn(stored()[0])).toEqual(['a', 'b', 'b']);
  });

  // Each row sets the second service apart from the first, which has song g1, no team and day 0,
  // so the two must not be merged.
  it.each<[string, Omit<AppendRequest, 'entry'> & { day?: number }]>([
    ['other songs', { snapshot: orderOf('song:g9') }],
    ['no song or sermon', { snapshot: orderOf('scripture:g1') }],
    ['another church', { snapshot: orderOf('song:g1'), teamId: 'hope' }],
    ['another day', { snapshot: orderOf('song:g1'), day: 1 }],
  ])('keeps a service with %s apart', async (_case, { day = 0, ...more }) => {
    const store = launch();
    // In minutes, as airing and ending expect: day 1 gives 1,440.
    const later = day * 24 * 60;
    await store.append(airing('a', 0, { snapshot: orderOf('song:g1') }));
    await store.finalize(ending(30));

    await store.append(airing('a', later + 60, more));
    await store.finalize(ending(later + 90));

    expect(stored()).toHaveLength(2);
    // The list puts the latest start first, so a limit of one returns the second service.
    expect((await store.list({ limit: 1 }))[0]?.startedAt).toBe(SUNDAY + (later + 60) * 60_000);
  });

  it('ends what an earlier launch left open, at its last slide and with no verdict', async () => {
    await launch('first').append(airing('a', 7));

    // No end time is given here, so the last slide at minute 7 supplies it, and countsAsService
    // stays null for want of an answer.
    expect(await launch('second').finalizeStale()).toEqual({ finalized: 1 });
    expect(stored()).toMatchObject([
      { endedAt: SUNDAY + 7 * 60_000, endReason: 'app-quit', countsAsService: null },
    ]);
  });
});

describe('files', () => {
  it('ends what nobody ended before the next service begins', async () => {
    const store = launch();
    await store.append(airing('a', 0));
    // A week is well past the twelve hours after which even this launch's own record counts as
    // forgotten. The append first ends the old record, then begins a new one for "b".
    await store.append(airing('b', 7 * 24 * 60));

    expect((await store.list()).map((record) => [record.status, airedIn(record)])).toEqual([
      ['open', ['b']],
      ['finalized', ['a']],
    ]);
  });

  it('passes over files that hold no record, and leaves them alone', async () => {
    const store = launch();
    await store.append(airing('a', 0));
    const [record] = stored();
    // Has the same shape as a real id and matches its file name, which leaves the schema version
    // as the reason to pass over that file.
    const id = `sr-${'0'.repeat(8)}-0000-0000-0000-${'0'.repeat(12)}`;
    const files = {
      'copy.json': record,
      [`${id}.json`]: { ...record, id, schemaVersion: 2 },
      'cut.json': '{"id":',
      [`${record?.id}.json.tmp`]: record,
    };
    for (const [name, content] of Object.entries(files)) {
      // Strings go in as they are. Encoding the cut one would turn it into valid JSON.
      writeFileSync(join(dir, name), typeof content === 'string' ? content : JSON.stringify(content));
    }

    // A new store has to read the folder, whereas the first one would answer from memory.
    expect(await launch().list()).toEqual([record]);
    expect(readdirSync(dir)).toHaveLength(5);
  });

  it('loses only the optional fields that are malformed', async () => {
    await launch().append(airing('a', 0, { teamId: 'grace', checkRunKeys: KEYS }));
    const [record] = stored();
    const path = join(dir, `${record?.id}.json`);
    // Each of the three fields gets a value of the wrong type, while the required ones stay
    // intact.
    writeFileSync(path, JSON.stringify({ ...record, teamId: 7, checkRunKeys: 'x', uncheckedAirings: '2' }));

    const [loaded] = await launch().list();
    expect(loaded).not.toHaveProperty('teamId');
    expect(loaded).not.toHaveProperty('checkRunKeys');
    expect(loaded).not.toHaveProperty('uncheckedAirings');
    expect(airedIn(loaded)).toEqual(['a']);
  });

  it('stays open after a failed write, keeps what it could not write, and tells no path', async () => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    const store = launch();
    await store.append(airing('a', 0));
    rmSync(dir, { recursive: true });
    // With a plain file where the folder should be, writing a record fails.
    writeFileSync(dir, 'a file in the place of the folder');

    // Anchored at both ends, so a message with a path added to it would not match.
    const message = /^Service record storage failed$/;
    await expect(store.append(airing('b', 1))).rejects.toThrow(message);
    await expect(store.finalize(ending(2))).rejects.toThrow(message);

    rmSync(dir);
    // "b" was added in memory before its write failed, and the failed finalize left the record
    // open. Once the obstacle is gone, the same request succeeds and saves both slides.
    expect(airedIn(await store.finalize(ending(2)))).toEqual(['a', 'b']);
    expect(stored()).toMatchObject([{ status: 'finalized' }]);
  });
});
