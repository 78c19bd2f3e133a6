/*
 * Checks that items left by a phone expire by age, that malformed fields turn into defaults or
 * null instead of errors, and that a sermon finds its place in a service.
 */
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { expect, it } from 'vitest';
import { isExpired, readScannedItem, readSermonCapture, type SermonPlacement } from './phoneItems';
import { sermonPlace } from './sermonPlace';

const HOUR = 60 * 60 * 1000;

it('drops what the phone left for an earlier service, and reads the rest whatever it holds', () => {
  const now = Date.parse('2026-01-04T10:00:00Z');
  const before = (hours: number) => new Date(now - hours * HOUR);

  // A Date in `expireAt` decides alone: `before(-1)` lies an hour ahead, so that item stays
  // although it was created 48 hours ago. Without one, the limit is 24 hours from `createdAt`. A
  // date that cannot be parsed gives NaN, which is never greater than a day, so the item is kept.
  expect(
    [
      { expireAt: before(0) },
      { expireAt: before(-1), createdAt: before(48).toISOString() },
      { createdAt: before(25).toISOString() },
      { createdAt: before(23).toISOString() },
      { createdAt: 'yesterday' },
      {},
    ].map((fields) => isExpired(fields, now)),
  ).toEqual([true, false, true, false, false, false]);

  expect(readScannedItem('1', { title: 7, order: '3', matchedFromLibrary: 'yes' })).toMatchObject({
    type: 'other',
    title: '',
    order: 0,
    matchedFromLibrary: undefined,
  });
  expect(readScannedItem('1', { title: 'x'.repeat(100_000) }).title).toHaveLength(300);
  expect(readSermonCapture('1', { sermonNotes: '  ' })).toBeNull();
  expect(readSermonCapture('1', { sermonNotes: 'Notes', placement: { kind: 'elsewhere' } })).toMatchObject({
    sermonNotes: 'Notes',
    placement: undefined,
  });
});

it.each<[SermonPlacement | undefined, number]>([
  [undefined, 4],
  [{ kind: 'before_song', songTitle: 'Amazing Grace!' }, 1],
  [{ kind: 'before_song', songTitle: 'grace' }, 1],
  [{ kind: 'before_song', songTitle: '' }, 4],
  [{ kind: 'before_song', songTitle: 'Sermon' }, 4],
  [{ kind: 'at_sermon_slot', songTitle: '' }, 2],
])('the sermon of %j goes to place %i', (placement, place) => {
  // The places are welcome 0, song 1, talk 2 and late 3, so 4 is the end. "Sermon" is in no song's
  // title and ends there, though the talk would serve as a sermon slot.
  const service = timelineOf('welcome song[a,b] talk late[c]', {
    slides: { talk: { title: 'The message' } },
    groups: {
      song: { kind: 'SONG', title: 'Amazing Grace (Newton)' },
      late: { kind: 'SONG', title: 'Doxology' },
    },
  });

  expect(sermonPlace(service, placement)).toBe(place);
});
