/*
 * Gives tests one made-up Sunday service whose parts fit together: a timeline, the record of what
 * aired from it, the content to look things up in, the input for a draft and a spoken sermon.
 * Times count in minutes from one fixed start, and slide ids in the record are those of the
 * timeline, so a change to one part must be carried into the others. The builder functions take
 * overrides for a single test.
 */
import type { SpokenRun } from '@shared/bridge/sundayPosts';
import type { ServiceRecord } from '@shared/serviceRecord/serviceRecord';
import type { SongData } from '@shared/song/song';
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { parseSundayPostsOptions } from '@/utils/sundayPosts/records/postOptions';
import { buildTimelineSnapshot } from '@/utils/timeline/timelineSnapshot';
import type { PostContent } from '../writing/postContent';
import type { WeekDraftInput } from '../writing/weekDraftTypes';

export const LYRIC = 'Come thou fount of every blessing tune my heart';
export const VERSE = 'For God so loved the world that he gave his only begotten Son';
/**
 * A Sunday, given in UTC so that it is the same moment on every machine. The record's date has to
 * match it.
 */
export const TEN = Date.parse('2026-03-01T10:00:00.000Z');

/**
 * Minutes after the start: minute(25) is 10:25 UTC.
 */
const minute = (count: number) => TEN + count * 60_000;

/** A song, a sermon of two points with a verse between them, and a song that never aired. */
export const timeline = timelineOf('Song[one] Sermon[first,verse,second] Later[two]', {
  groups: {
    Song: { kind: 'SONG', title: 'Come Thou Fount (Live)' },
    Sermon: { kind: 'SERMON', title: 'Hope That Holds' },
    Later: { kind: 'SONG', title: 'Never Sung' },
  },
  slides: {
    one: { kind: 'songLyrics', content: LYRIC },
    first: { title: 'Hope is a person' },
    verse: { kind: 'verse', ref: 'John 3:16', version: 'KJV', content: VERSE },
    second: { title: 'Hope has a future' },
    two: { kind: 'songLyrics', content: 'a song that nobody sang today' },
  },
});

/**
 * Runs from 10:00 to 11:10 UTC. The entries are in order of time, and slide "two" is missing
 * because its song never aired.
 */
export const record: ServiceRecord = {
  schemaVersion: 1,
  id: 'sr-1',
  status: 'finalized',
  localDate: '2026-03-01',
  startedAt: TEN,
  endedAt: minute(70),
  endReason: 'quiet',
  countsAsService: true,
  sittings: [{ startedAt: TEN, endedAt: minute(70) }],
  aired: [
    { at: minute(1), slideId: 'one', groupId: 'Song', kind: 'songLyrics' },
    { at: minute(20), slideId: 'first', groupId: 'Sermon', kind: 'slide' },
    {
      at: minute(25),
      slideId: 'verse',
      groupId: 'Sermon',
      kind: 'verse',
      ref: 'John 3:16',
      version: 'KJV',
      licensed: false,
    },
    { at: minute(30), slideId: 'second', groupId: 'Sermon', kind: 'slide' },
  ],
  snapshot: buildTimelineSnapshot(timeline, TEN),
  launchId: 'test',
  teamId: 'grace',
  uncheckedAirings: 0,
  checkRunKeys: [],
};

/**
 * Its title and lines differ from those of the timeline's songs, so a match with it cannot come
 * from what was sung.
 */
const songs: SongData[] = [
  {
    id: 'other',
    title: 'Another Song',
    slides: [{ id: 'a', lines: ['We will sing of mercy', 'all the day long'] }],
  },
];

/** A library of one further song, and a Bible of one translation with one verse. */
export function contentWith(changes: Partial<PostContent> = {}): PostContent {
  // The changes are spread last, so a test can replace any part, the timeline included.
  return {
    timeline,
    // Finds nothing, even for the song that the list below returns.
    getLibrarySong: () => null,
    listLibrarySongs: () => songs,
    libraryReady: async () => true,
    fetchVerseText: async (reference, code) => (reference === 'John 3:16' && code === 'KJV' ? VERSE : null),
    // Ignores which chapter is asked for: in the KJV each one has this single verse as its text.
    fetchChapterText: async (_chapter, code) => (code === 'KJV' ? { text: VERSE, lastVerse: 36 } : null),
    publicDomainTranslations: ['KJV'],
    ...changes,
  };
}

/**
 * Every call shares the same record object, so a test that needs another should pass its own and
 * not alter this one.
 */
export function draftInput(changes: Partial<WeekDraftInput> = {}): WeekDraftInput {
  return {
    record,
    past: null,
    options: parseSundayPostsOptions(null),
    churchName: 'Grace Chapel',
    weekday: 'Sunday',
    // The capacities and the story fit are the same whatever is asked. A test about text that is
    // too long has to override them.
    capacity: () => 300,
    storyCapacity: () => 300,
    fitsStory: () => true,
    recentSongLines: [],
    wrapped: null,
    ...changes,
  };
}

/** One run of speech, a sentence to a chunk and a minute to each. */
export function sermonOf(...sentences: string[]): SpokenRun[] {
  // Speech starts at 10:35, after the last slide at 10:30, so a third sentence falls at 10:37. Up
  // to 36 sentences stay within the service. With none there is still one run, without chunks.
  return [
    {
      startsClean: true,
      chunks: sentences.map((text, index) => ({ text, confidence: 0.95, atMs: minute(35 + index) })),
    },
  ];
}
