/*
 * Checks which photo a post gets, which seasons a day belongs to, and where the words go on a
 * photo. The photo cases start from one plain June request and change only the fields under test,
 * so a surprising pick can be traced to those fields. The spot cases feed synthetic brightness
 * maps and check both the position and the reason given for it.
 */
import { describe, expect, it, test } from 'vitest';
import { parseBackgroundTags } from './backgroundLabels';
import { bestWordsSpot } from './bestWordsSpot';
import { type BackgroundRequest, pickBackground } from './pickBackground';
import { seasonsOn } from './seasons';
import { wordsGeometryOf } from './wordsFit';

/**
 * The id also serves as photoId and family, so the histories and weekly lists below can name a
 * photo by its id.
 */
const photo = (id: string, ...tags: string[]) => ({
  id,
  photoId: id,
  family: id,
  labels: parseBackgroundTags(tags).labels,
});

const june: BackgroundRequest = {
  postType: 'verse',
  size: 'square',
  text: 'Be still',
  serviceLook: { temp: [], light: [], mood: [] },
  date: { year: 2026, month: 6, day: 10 },
  dueAtMs: Date.UTC(2026, 5, 10),
  history: [],
  usedThisWeek: [],
  usedFamilies: [],
  tieBreakSeed: '',
};
/**
 * Counts back from the June due date, also in the Christmas cases, where the history therefore
 * lies months before the post.
 */
const weeksAgo = (weeks: number) => june.dueAtMs - weeks * 7 * 86_400_000;

// The rows stand on both sides of a border: in 2026 Easter Sunday is 5 April, and its season still
// holds on 12 April but not on the 13th.
test.each([
  ['2026-03-01', 'spring'],
  ['2026-11-28', 'fall'],
  ['2026-11-29', 'fall christmas'],
  ['2026-12-25', 'winter christmas'],
  ['2026-12-26', 'winter'],
  ['2026-04-12', 'spring easter'],
  ['2026-04-13', 'spring'],
])('%s is %s', (day, expected) => {
  const [year = 0, month = 0, date = 0] = day.split('-').map(Number);
  expect(seasonsOn({ year, month, day: date }).join(' ')).toBe(expected);
});

describe('the photo of a post', () => {
  // Gives undefined instead of null when no photo is left, because of the optional chaining.
  const pick = (photos: ReturnType<typeof photo>[], changes: Partial<BackgroundRequest> = {}) =>
    pickBackground(photos, { ...june, ...changes })?.candidate.id;
  const a = photo('a');
  const b = photo('b');

  it('shows what the words speak of, or what the writer had in mind', () => {
    const photos = [a, photo('sea', 'subject:ocean'), photo('sheep', 'subject:lamb')];
    expect(pick(photos, { text: 'The Lord is my shepherd' })).toBe('sheep');
    // A quote lets the brief lead, whereas the verse above is led by its own words.
    expect(pick(photos, { postType: 'quote', brief: { subjects: ['ocean'] } })).toBe('sea');
  });

  it('is not one of this week, nor of another season, nor soon the same again', () => {
    expect(pick([a, b], { usedThisWeek: ['a'] })).toBe('b');
    // A photo of this week is dropped outright, even if that leaves nothing.
    expect(pick([a], { usedThisWeek: ['a'] })).toBeUndefined();
    expect(pick([photo('snow', 'season:winter')])).toBeUndefined();

    const used = (repeatKey: string, weeks: number) => ({
      repeatKey,
      dueAtMs: weeksAgo(weeks),
      themed: false,
    });
    expect(pick([a, b], { history: [used('a', 4)] })).toBe('b');
    // Both were used within 26 weeks, so the longer rest wins: nine weeks against four.
    expect(pick([a, b], { history: [used('a', 4), used('b', 9)] })).toBe('b');
  });

  it('is of the season on a holiday, and otherwise now and then', () => {
    const photos = [a, photo('manger', 'season:christmas')];
    const christmas = { date: { year: 2026, month: 12, day: 24 }, dueAtMs: Date.UTC(2026, 11, 24) };
    const lastWasThemed = { history: [{ repeatKey: 'x', dueAtMs: weeksAgo(1), themed: true }] };
    expect(pick(photos, { ...christmas, ...lastWasThemed })).toBe('manger');
    // Only the date changes: 10 December is still in the season but no holiday, so the themed pick
    // in the history now holds the manger back.
    expect(pick(photos, { ...christmas, ...lastWasThemed, date: { year: 2026, month: 12, day: 10 } })).toBe(
      'a',
    );
  });

  it('is decided by the seed between equals', () => {
    // The ids run from p10 to p21, all of equal length, so their order as text is also their order
    // as numbers.
    const photos = Array.from({ length: 12 }, (_, index) => photo(`p${index + 10}`));
    const picks = ['one', 'two', 'three', 'four'].map((tieBreakSeed) => pick(photos, { tieBreakSeed }));
    expect(new Set(picks).size).toBeGreaterThan(1);
    expect(pick(photos, { tieBreakSeed: 'one' })).toBe(picks[0]);
    expect(pick(photos)).toBe('p10');
  });
});

describe('the spot of the words', () => {
  const words = wordsGeometryOf({ type: 'verse', size: 'square' }, 'Be still, and know');
  const story = wordsGeometryOf({ type: 'verse', size: 'story' }, 'Be still, and know');
  /** Nine rows, of which some are restless. */
  const rows = (isBusy: (row: number) => boolean) => {
    // Cell 40, for example, is in row 4. Busy rows get a spread of 1 between p10 and p90, calm
    // ones a spread of 0.
    const cells = Array.from({ length: 81 }, (_, cell) => isBusy(Math.floor(cell / 9)));
    return {
      cols: 9,
      rows: 9,
      mean: cells.map((busy, cell) => (busy && cell % 2 ? 0.9 : 0.1)),
      p90: cells.map((busy) => (busy ? 1 : 0.1)),
      p10: cells.map((busy) => (busy ? 0 : 0.1)),
    };
  };

  it.each([
    ['what was chosen for the photo', words, { wordsSpot: 'top' }, 'top', 'checked-in'],
    ['never under the controls of a phone', story, { wordsSpot: 'top' }, 'middle', 'checked-in'],
    ['the middle of an unmeasured photo', words, {}, 'middle', 'no-map'],
    ['the middle of a calm photo', words, { luma: rows(() => false) }, 'middle', 'scored'],
    ['above a restless middle', words, { luma: rows((row) => row > 3) }, 'top', 'scored'],
    ['the middle when all is restless', words, { luma: rows(() => true) }, 'middle', 'all-excluded'],
    [
      'off what the photo shows',
      story,
      { luma: rows(() => false), wordsAvoid: ['left', 'middle', 'right'] },
      'top',
      'story-band',
    ],
  ] as const)('is %s', (_case, geometry, picture, position, reason) =>
    expect(bestWordsSpot(geometry, picture)).toMatchObject({ spot: { position, side: 'center' }, reason }),
  );
});
