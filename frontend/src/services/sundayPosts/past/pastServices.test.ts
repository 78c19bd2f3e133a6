/*
 * Covers the way from raw traces to a rebuilt service. Everything is placed in minutes from one
 * Sunday at ten, so that expected keys and spans can be worked out by hand. The first block checks
 * the rows; the second feeds such rows to rebuildPastService, so it rests on the row logic as
 * well. The last test runs the whole making for a day whose saved services could not be listed.
 */
import type { PastSession, PastTimeline } from '@shared/bridge/sundayPosts';
import type { ServiceRecord } from '@shared/serviceRecord/serviceRecord';
import { overlapRunKeys } from '@shared/sundayPosts/wordOverlap';
import { describe, expect, it, test, vi } from 'vitest';
import { isOnServiceTimes } from '@/utils/sundayPosts/times/serviceTimes';
import { liveMakingDependencies } from '../making/liveMakingDependencies';
import { LYRIC, record, timeline } from '../testing/sunday';
import { type PastService, pastServiceRows } from './pastServiceRows';
import { rebuildPastService } from './rebuildPastService';
import { runPastService } from './runPastService';

const MINUTE = 60_000;
const DAY = 1440 * MINUTE;
/** A Sunday at ten in the church's zone, which is six hours behind. */
const TEN = Date.parse('2026-03-01T16:00:00Z');
const CHICAGO = 'America/Chicago';

/**
 * By default a session is closed, has final text and was last heard at its end, so it counts as
 * over; a case passes only what differs. The id comes from the start minute, so sessions in one
 * case need different starts.
 */
const session = (
  startMinutes: number,
  endMinutes: number,
  changes: Partial<PastSession> = {},
): PastSession => ({
  sessionId: `at-${startMinutes}`,
  startedAtMs: TEN + startMinutes * MINUTE,
  endedAtMs: TEN + endMinutes * MINUTE,
  lastEventMs: TEN + endMinutes * MINUTE,
  finalChunks: 9,
  verseDetections: 0,
  ...changes,
});
/**
 * Lasts an hour from its start, which may lie before ten with negative minutes.
 */
const recordAt = (minutes: number): ServiceRecord => ({
  ...record,
  startedAt: TEN + minutes * MINUTE,
  endedAt: TEN + (minutes + 60) * MINUTE,
});
const saved = (timelineId: string, serviceDate: string, slideCount = 5) => ({
  timelineId,
  serviceDate,
  itemCount: 1,
  slideCount,
});

function rowsOf(material: Partial<Parameters<typeof pastServiceRows>[0]>): PastService[] {
  // Two days later by default, so the Sunday's sessions are over and the Sunday itself lies before
  // today. The material is spread last and can override any of this, the present time included.
  const none = { sessions: [], timelines: [], records: [], madeDays: new Set<string>() };
  return pastServiceRows({ ...none, teamId: 'grace', timeZone: CHICAGO, now: TEN + 2 * DAY, ...material });
}
const keysOf = (rows: readonly PastService[]) => rows.map(({ key }) => key);

describe('the earlier services', () => {
  // Cases stand in pairs around a limit: breaks of 80 and 100 minutes around the 90 that still
  // join, and records 29 and 31 minutes early around the 30 that still match. In the last case two
  // timelines of 22 February make one row, and the one of 3 March is left out because that day is
  // today.
  test.each<[string, Parameters<typeof rowsOf>[0], string[]]>([
    [
      'join sessions with a short break',
      { sessions: [session(0, 40), session(120, 160)] },
      ['past-2026-03-01-1000'],
    ],
    [
      'keep a morning and an evening apart',
      { sessions: [session(0, 40), session(140, 180)] },
      ['past-2026-03-01-1220', 'past-2026-03-01-1000'],
    ],
    [
      'take a record’s time',
      { sessions: [session(0, 60)], records: [recordAt(-29)] },
      ['past-2026-03-01-0931'],
    ],
    [
      'keep a record of another time',
      { sessions: [session(0, 60)], records: [recordAt(-31)] },
      ['past-2026-03-01-1000', 'past-2026-03-01-0929'],
    ],
    ['leave out a soundcheck', { sessions: [session(0, 19)] }, []],
    [
      'leave out one that is still heard',
      { now: TEN + 70 * MINUTE, sessions: [session(0, 60, { endedAtMs: null })] },
      [],
    ],
    [
      'know some days only by their saved service',
      { timelines: [saved('b', '2026-02-22'), saved('a', '2026-02-22'), saved('c', '2026-03-03')] },
      ['past-2026-02-22-day'],
    ],
  ])('%s', (_case, material, keys) => expect(keysOf(rowsOf(material))).toEqual(keys));

  // Both cases expect the same single row, so hearing the service must neither add a second one
  // nor move its time.
  it.each([
    ['was listened to', [session(360, 430)]],
    ['was not', []],
  ])('have one at four whose screens were tried out before, which %s', (_case, sessions) => {
    // The record runs from 14:40 to 17:15 and the session from 16:00 to 17:10. Their starts are 80
    // minutes apart, too far for a near match, so they belong together only because the record
    // holds the whole session.
    const held = { ...recordAt(280), endedAt: TEN + 435 * MINUTE, aired: [] };
    const rows = rowsOf({ sessions, records: [held] });
    expect(keysOf(rows)).toEqual(['past-2026-03-01-1440']);
    // Though it began at 14:40, the row has to count as an evening service, which needs its later
    // moments and not just its start.
    expect(rows.filter((row) => isOnServiceTimes(row, [{ day: 'sun', part: 'evening' }], CHICAGO))).toEqual(
      rows,
    );
  });

  it('say what they have, and whether their posts are made', () => {
    // No verses were detected and there is no record, so songsAndVerses can only come from the
    // timeline. Both timelines have five slides, so 'a' is chosen by its id.
    const [row] = rowsOf({
      sessions: [session(0, 60)],
      timelines: [saved('b', '2026-03-01'), saved('a', '2026-03-01')],
      madeDays: new Set(['2026-03-01']),
    });
    expect(row).toMatchObject({
      postsMade: true,
      has: { sermon: true, songsAndVerses: true },
      from: { timelineId: 'a' },
    });
  });
});

describe('the record that an earlier service would have left', () => {
  // One song is ticked off from minute 1 with no time of last activity, and the other never had
  // its turn; the tests below tell the two apart by this.
  const past: { ok: true } & PastTimeline = {
    ok: true,
    timelineOrder: timeline.timelineOrder,
    groups: [...timeline.groups],
    slides: [...timeline.slides],
    checklist: [
      {
        itemId: 'Song',
        groupId: null,
        state: 'DONE',
        setBy: 'auto',
        firstActiveWallMs: TEN + MINUTE,
        lastActiveWallMs: null,
        coverage: 1,
      },
      {
        itemId: 'Later',
        groupId: null,
        state: 'PENDING',
        setBy: 'auto',
        firstActiveWallMs: null,
        lastActiveWallMs: null,
        coverage: 0,
      },
    ],
  };
  const reads = {
    teamId: 'grace',
    timeZone: CHICAGO,
    timeline: vi.fn(async () => past),
    verseDetections: async () => ({ ok: true as const, verses: [] }),
    fetchVerseText: async () => null,
  };
  // Adds a saved service of that Sunday unless the case brings its own timelines. Throwing on an
  // empty list makes a broken row visible here, and not as a puzzling failure further on.
  const rowWith = (material: Parameters<typeof rowsOf>[0]) => {
    const [row] = rowsOf({ timelines: [saved('a', '2026-03-01')], ...material });
    if (!row) throw new Error('No service was found');
    return row;
  };

  it('has what was ticked off, and the words of every song that could have been sung', async () => {
    const rebuilt = await rebuildPastService(rowWith({ sessions: [session(0, 60)] }), reads);

    // The ticked song has no last active time, so its span is expected to run from minute 1 to the
    // end of the session at minute 60.
    expect(rebuilt).toMatchObject({
      record: { startedAt: TEN, endedAt: TEN + 60 * MINUTE, teamId: 'grace' },
      draft: {
        hasSpeech: true,
        screenSpans: [{ startMs: TEN + MINUTE, endMs: TEN + 60 * MINUTE, kind: 'song' }],
      },
    });
    // Aired and checked differ on purpose: only the ticked song counts as shown, but the run keys
    // must cover the other song's words too. If the rebuild failed, the empty defaults make the
    // expectations below fail.
    const { aired = [], checkRunKeys = [] } = rebuilt.ok ? rebuilt.record : {};
    expect(aired.map(({ slideId }) => slideId)).toContain('one');
    expect(aired.map(({ slideId }) => slideId)).not.toContain('two');
    for (const text of [LYRIC, 'a song that nobody sang today'])
      expect(checkRunKeys).toEqual(expect.arrayContaining(overlapRunKeys(text)));
  });

  it('is of noon when only the day is known, and has no speech', async () => {
    const rebuilt = await rebuildPastService(rowWith({}), reads);
    // Two hours after ten. Start and end are the same moment, as no length is known.
    const noon = TEN + 120 * MINUTE;
    expect(rebuilt).toMatchObject({
      record: { startedAt: noon, endedAt: noon },
      draft: { hasSpeech: false },
    });
  });

  it('has each verse that was heard once, and vouches for those whose words are known', async () => {
    // John 3:16 is heard twice, with the later one first in the list, and is expected once at
    // minute 5. Psalm 1:1 has no run keys, so it is aired but not vouched for, and '???' is no
    // reference and drops out.
    const keys = overlapRunKeys('For God so loved the world');
    const heard = (reference: string, minutes: number, checkRunKeys: string[]) => ({
      reference,
      detectedAt: TEN + minutes * MINUTE,
      checkRunKeys,
    });
    const verses = [
      heard('John 3:16', 9, []),
      heard('John 3:16', 5, keys),
      heard('Psalm 1:1', 7, []),
      heard('???', 8, []),
    ];
    const rebuilt = await rebuildPastService(rowWith({ timelines: [], sessions: [session(0, 60)] }), {
      ...reads,
      verseDetections: async () => ({ ok: true, verses }),
    });
    expect(rebuilt).toMatchObject({
      record: { aired: [{ ref: 'John 3:16', at: TEN + 5 * MINUTE }, { ref: 'Psalm 1:1' }] },
      draft: { vouchedRefs: new Set(['John 3:16']) },
    });
  });

  it.each([
    ['offline', true, { ok: false, code: 'offline' }],
    ['unreadable', false, { ok: false, code: 'no_content' }],
    ['unreadable', true, { ok: true }],
  ])(
    'cannot do without a saved service that is %s unless there is speech (%s)',
    async (code, hasSpeech, expected) => {
      // With a session in the row, an unreadable timeline is forgiven because speech is left to
      // work from. An offline one is not, even with speech.
      const row = rowWith(hasSpeech ? { sessions: [session(0, 60)] } : {});
      const answer = await rebuildPastService(row, { ...reads, timeline: async () => ({ ok: false, code }) });
      expect(answer).toMatchObject(expected);
    },
  );

  it('is not made up when the saved service could not even be asked for', async () => {
    const row = rowWith({ sessions: [session(0, 60)] });
    // A rejected call must come through as it is and not be taken for an unreadable service, which
    // speech could make up for.
    const timeline = () => Promise.reject(new Error('broken'));
    await expect(rebuildPastService(row, { ...reads, timeline })).rejects.toThrow('broken');
  });
});

it('waits with a day that may stand in the cloud while the list of its services cannot be read', async () => {
  // The sources answer is ok but flags its timelines as unavailable, so the empty list does not
  // prove that the day has no saved service.
  const past = {
    teamId: () => 'grace',
    now: () => TEN + 2 * DAY,
    sources: async () => ({
      ok: true as const,
      sessions: [],
      timelines: [],
      timelinesUnavailable: true as const,
    }),
    timeline: async () => ({ ok: false as const }),
    verseDetections: async () => ({ ok: false as const }),
    timeZone: async () => CHICAGO,
    servicesInForce: async () => null,
    listRecords: async () => [],
    madeDays: async () => new Set<string>(),
    latestOpenDueAt: async () => null,
    fetchVerseText: async () => null,
  };
  // A key ending in "day" comes only from a saved service, the very kind that could not be listed,
  // so the run has to wait and not give the day up.
  const outcome = await runPastService('past-2026-03-01-day', past, liveMakingDependencies());
  expect(outcome).toMatchObject({ outcome: 'waiting' });
});
