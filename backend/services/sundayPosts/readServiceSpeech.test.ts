/*
 * Writes real transcripts and a real song library into a temporary folder and reads the speech
 * back, so the cases show cutting and grouping together. Times are seconds after `at(0)`, and the
 * window is one hour long. A chunk made by `speech(10, …)` begins at `at(8)`, which matters when a
 * time is compared with a span. Each test begins with a library of one song that holds `LYRIC`.
 */
import { join } from 'node:path';
import { at, speech, verse, writeSession } from '@backend/services/sessionTranscripts/testing/writeSession';
import { tempFolder } from '@backend/testing/tempFolder';
import type { ServiceSpeechRequest } from '@shared/bridge/sundayPosts';
import { overlapRunKeys } from '@shared/sundayPosts/wordOverlap';
import Database from 'better-sqlite3';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { readServiceSpeech } from './readServiceSpeech';

/**
 * Five words, which the song of `beforeEach` spreads over two lines and two slides. Four of them
 * are not enough to count as singing.
 */
const LYRIC = 'tune my heart to sing';
const HOUR = 3600;

let folder: string;
let transcriptsDir: string;
let libraryPath: string;

beforeEach(() => {
  folder = tempFolder();
  transcriptsDir = join(folder, 'session-transcripts');
  libraryPath = join(folder, 'library.db');
  saveSongs(
    JSON.stringify({ slides: [{ lines: ['Come thou fount', 'tune my heart'] }, { lines: ['to sing'] }] }),
  );
});

/** Replaces the library by these rows. */
function saveSongs(...rows: string[]): void {
  // Opening creates the file when it is missing. The table is dropped first because some tests
  // save again after `beforeEach`, and without rows it stays empty but readable.
  const db = new Database(libraryPath);
  db.exec('DROP TABLE IF EXISTS songs; CREATE TABLE songs (id TEXT, data TEXT)');
  for (const [id, data] of rows.entries()) db.prepare('INSERT INTO songs VALUES (?, ?)').run(id, data);
  db.close();
}

/**
 * The paths are read at the call, so a test can move `libraryPath` beforehand.
 */
const listen = (request: Partial<ServiceSpeechRequest> = {}) =>
  readServiceSpeech(
    { fromMs: at(0), toMs: at(HOUR), screenSpans: [], ...request },
    { transcriptsDir, libraryPath },
  );

/** The speech as one text for each run. */
async function heard(request?: Partial<ServiceSpeechRequest>): Promise<string[]> {
  // One string for each run: the length of the result is the number of runs, and a cut between two
  // kept chunks shows as a new string.
  const { runs } = await listen(request);
  return runs.map(({ chunks }) => chunks.map(({ text }) => text).join(' '));
}

it('leaves out what was sung or read while it was on screen, and what was heard as a verse', async () => {
  writeSession(transcriptsDir, 0, [
    speech(10, 'Welcome.'),
    speech(200, 'A song without a record'),
    speech(500, 'Grace is a gift.'),
    speech(510, 'It always was.', 0.6),
    verse(700, 'John 3:16'),
    speech(710, 'For God so loved the world.'),
    speech(900, 'Go in peace.'),
  ]);

  // The span covers the chunk at 200, and the verse at 700 takes the words at 710 with it. These
  // are the two cut chunks.
  const { runs, cutChunks } = await listen({ screenSpans: [{ startMs: at(100), endMs: at(210) }] });

  expect(cutChunks).toBe(2);
  // 'Welcome.' starts clean because its session began inside the window. 'Grace is a gift.'
  // follows a cut chunk without a full stop, so it may begin in the middle of a sentence. 'Go in
  // peace.' follows a cut chunk that ended with one.
  expect(runs).toEqual([
    { startsClean: true, chunks: [{ text: 'Welcome.', confidence: 0.95, atMs: at(8) }] },
    {
      startsClean: false,
      chunks: [
        { text: 'Grace is a gift.', confidence: 0.95, atMs: at(498) },
        { text: 'It always was.', confidence: 0.6, atMs: at(508) },
      ],
    },
    { startsClean: true, chunks: [{ text: 'Go in peace.', confidence: 0.95, atMs: at(898) }] },
  ]);
});

describe('singing without a slide', () => {
  const around = (sung: object[]) => [speech(5, 'Before.'), ...sung, speech(1000, 'After.')];

  // Chunks 12 seconds apart are still read as one phrase, and an unknown chorus counts once it is
  // heard three times. The next table holds the nearest cases that stay speech: 13 seconds, and
  // two times.
  test.each<[string, object[], Partial<ServiceSpeechRequest>?]>([
    ['words of the library', [speech(500, `so ${LYRIC} it`)]],
    ['words spread over two chunks', [speech(500, 'tune my heart'), speech(512, 'to sing')]],
    [
      'words that the service brings',
      [speech(500, 'a song of our own making')],
      { extraLyricRunKeys: overlapRunKeys('a song of our own') },
    ],
    ['a chorus that nobody knows', [500, 800, 1100].map((time) => speech(time, 'we will never be moved'))],
  ])('is known by %s', async (_case, sung, request) => {
    writeSession(transcriptsDir, 0, [...around(sung), speech(2000, 'Amen.')]);
    // 'After.' at 1000 lies between the choruses at 800 and 1100, so the pattern lets it stay or
    // go. 'Before.' and 'Amen.' have to stay, and no sung word may.
    expect((await heard(request)).join(' ')).toMatch(/^Before\. (After\. )?Amen\.$/);
  });

  test.each([
    ['four words', [speech(500, 'tune my heart to')]],
    ['words with a long pause between them', [speech(500, 'tune my heart'), speech(513, 'to sing')]],
    ['a phrase said twice', [500, 520].map((time) => speech(time, 'we will never be moved'))],
  ])('is not mistaken in %s', async (_case, spoken) => {
    writeSession(transcriptsDir, 0, around(spoken));
    // A cut in the middle would split the speech in two, so one run means that the spoken words
    // stayed.
    expect(await heard()).toHaveLength(1);
  });

  it('takes a minute on each side with it', async () => {
    // The chunks at 438 and 572 go with the song, and those one second further out stay. This
    // fixes both edges of the margin.
    const times = [437, 438, 572, 573];
    const talk = times.map((time) => speech(time, `At ${time}.`));
    writeSession(transcriptsDir, 0, [...talk.slice(0, 2), speech(500, LYRIC), ...talk.slice(2)]);

    expect(await heard()).toEqual(['At 437.', 'At 573.']);
  });
});

test('of a service without a record, only long stretches without singing are speech', async () => {
  // The words at 250 lie between songs that are 295 seconds apart, while the stretch after 395
  // runs to the end of the hour. Only with `pastService` is the shorter stretch given up.
  writeSession(transcriptsDir, 0, [
    speech(100, LYRIC),
    speech(250, 'Between two songs.'),
    speech(395, LYRIC),
    speech(600, 'The sermon.'),
    speech(900, 'Goes on.'),
  ]);

  expect(await heard()).toEqual(['Between two songs.', 'The sermon. Goes on.']);
  expect(await heard({ pastService: true })).toEqual(['The sermon. Goes on.']);
});

// An empty library was still read, so the speech is given. A broken or missing one leaves nothing
// to compare with.
test.each([
  ['cannot be read', () => saveSongs('{"slides":'), []],
  ['is gone', () => (libraryPath = join(folder, 'gone.db')), []],
  ['has no songs', () => saveSongs(), ['Good morning.']],
])('when the song library %s, the speech is %j', async (_case, change, expected) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  writeSession(transcriptsDir, 0, [speech(10, 'Good morning.')]);
  // The change waits until here because the table is built before `beforeEach` has set the paths.
  change();

  expect(await heard()).toEqual(expected);
  expect((await listen()).lyricCheck).toBe(expected.length ? undefined : 'unavailable');
});
