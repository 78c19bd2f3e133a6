/*
 * Puts one fixed service, with a song, a psalm and a sermon, into a seat's timelines under the
 * date the caller gives. The timeline is built once, when the module loads, and each call writes
 * it out and pushes it with a new push id.
 */
import { createHash, randomUUID } from 'node:crypto';
import { writeTimelineBody } from '@shared/sync/timeline/canonicalTimeline';
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import type { SeatTimelines } from '../sync/SeatTimelines';

const SERVICE = timelineOf('Song[grace1,grace2] Psalm[psalm] Sermon[up,hand]', {
  groups: {
    Song: { kind: 'SONG', title: 'Amazing Grace' },
    Psalm: { kind: 'SCRIPTURE', title: 'Psalm 121:1-2' },
    Sermon: { kind: 'SERMON', title: 'Hope that holds' },
  },
  slides: {
    grace1: {
      kind: 'songLyrics',
      content: 'Amazing grace, how sweet the sound\nthat saved a wretch like me',
    },
    grace2: { kind: 'songLyrics', content: 'I once was lost, but now am found,\nwas blind, but now I see' },
    psalm: {
      kind: 'verse',
      ref: 'Psalm 121:1-2',
      version: 'KJV',
      content: 'I will lift up mine eyes unto the hills',
    },
    up: { kind: 'slide', title: 'Look up before you look around' },
    hand: { kind: 'slide', title: 'Hope is a hand that holds on' },
  },
});

/** Has a seat keep a service of that day, as if it had been held there. */
export function addPastService(seat: SeatTimelines, serviceDate: string): void {
  // The hash below is taken from this same body text, so the two agree. Whatever else
  // writeTimelineBody returns goes into the push along with them.
  const { body, ...counts } = writeTimelineBody(SERVICE);
  seat.push({
    teamId: '',
    connectionId: '',
    timelineId: null,
    baseRevision: 0,
    pushId: randomUUID(),
    contentHash: createHash('sha256').update(body).digest('hex'),
    serviceDate,
    title: 'Sunday service',
    makeCurrent: false,
    body,
    ...counts,
  });
}
