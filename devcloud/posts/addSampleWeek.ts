/*
 * Fills a book with two weeks of sample posts, reckoned from the last Sunday in the given time
 * zone. The newer week is due from tomorrow on and waits for approval; the week before is marked
 * as posted. Pictures must be set before that, and the book's outlet must be on and have an
 * account, or publishPost turns those posts into failed ones.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { addDays, type LocalDate, zonedParts, zonedWallTimeToUtc } from '@shared/utils/zonedTime';
import type { PostBook } from './PostBook';
import { SAMPLE_POSTS, samplePictureFile } from './sampleWeek';

const NOON = 12;

interface SampleDate {
  timeZone: string;
  nowMs: number;
}

/**
 * Pads month and day to two digits: year 2027, month 1 and day 3 give '2027-01-03'.
 */
const dayOf = ({ year, month, day }: LocalDate) =>
  [String(year), ...[month, day].map((part) => String(part).padStart(2, '0'))].join('-');

/** The days since Sunday, in which today does not count as one. */
function lastSunday({ timeZone, nowMs }: SampleDate): LocalDate {
  const today = zonedParts(nowMs, timeZone);
  // Starts at 1, so on Sunday 2027-01-03 it goes back the full seven days, to 2026-12-27.
  const daysBack = [1, 2, 3, 4, 5, 6, 7].find((days) => addDays(today, -days).weekday === 'sun') ?? 7;
  return addDays(today, -daysBack);
}

/**
 * What last Sunday's service has given: posts that wait for approval, and those of the week before, which went out. Of the
 * Sundays before that nobody has made any yet.
 */
export function addSampleWeek(book: PostBook, date: SampleDate): { serviceDays: string[] } {
  const sunday = lastSunday(date);
  const today = zonedParts(date.nowMs, date.timeZone);
  // Days are added on the calendar and noon is set in the zone afterwards, so it stays noon there
  // when the clocks change.
  const noonAfter = (day: LocalDate, days: number) =>
    new Date(zonedWallTimeToUtc(addDays(day, days), NOON, 0, date.timeZone)).toISOString();

  // Counted from today and not from Sunday, so that even the first post, due tomorrow at noon,
  // still lies ahead.
  addPosts(book, dayOf(sunday), (index) => noonAfter(today, index + 1));
  const earlier = addDays(sunday, -7);
  // Counted from its own Sunday: five posts from Monday to Friday, all before the Sunday that
  // follows.
  for (const id of addPosts(book, dayOf(earlier), (index) => noonAfter(earlier, index + 1)))
    book.markPosted(id);
  return { serviceDays: [0, -7, -14, -21].map((days) => dayOf(addDays(sunday, days))) };
}

function addPosts(book: PostBook, serviceDay: string, dueAt: (index: number) => string): string[] {
  const serviceId = `service-${serviceDay}`;

  return SAMPLE_POSTS.map((sample, index) => {
    const { type, pictureText, caption, reference, backgroundId, titleBold, checkVerse = false } = sample;
    const id = `${serviceId}-post-${index + 1}`;
    book.create({
      id,
      type,
      serviceId,
      pictureText,
      caption,
      altText: [pictureText, reference].filter(Boolean).join(' '),
      sourceNote: null,
      dueAt: dueAt(index),
      flags: { checkAWord: false, checkVerse, guestSpeaker: false },
      design: {
        v: 1,
        size: 'tall',
        look: 'classic',
        backgroundId,
        position: 'middle',
        textScale: 0,
        logo: false,
        logoCorner: 'bottom-right',
        churchNameLine: false,
        reference,
        ...(titleBold && { titleBold }),
      },
    });
    const picture = readFileSync(join(import.meta.dirname, 'samplePictures', samplePictureFile(sample)));
    book.setPicture(id, picture, { width: 1080, height: 1350 });
    return id;
  });
}
