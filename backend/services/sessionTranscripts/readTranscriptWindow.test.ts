/*
 * Checks `readTranscriptWindow` from end to end: each test writes session logs into a temporary
 * folder, reads a window of them and compares what comes back. Together they cover how lines are
 * parsed, which files and events fall inside a window, and what a damaged log costs. Times are
 * given in seconds and turned into milliseconds by `at`.
 */
import { mkdirSync, utimesSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { overlapRunKeys } from '@shared/sundayPosts/wordOverlap';
import { beforeEach, expect, it, test, vi } from 'vitest';
import { readTranscriptWindow } from './readTranscriptWindow';
import { at, interim, said, verse, writeSession } from './testing/writeSession';

const WORDS = 'For God so loved the world';

let dir: string;
beforeEach(() => {
  // Only the path is set here. The last test relies on the folder not existing.
  dir = join(tempFolder(), 'session-transcripts');
});

const read = (fromSeconds: number, toSeconds: number) =>
  readTranscriptWindow({ dir, fromMs: at(fromSeconds), toMs: at(toSeconds) });

it('dates each utterance from its first words, or else from the end of the one before', async () => {
  const sessionId = writeSession(dir, 0, [
    { type: 'session_start', tier: 'pro', startedAt: at(1) },
    { type: 'session_start', tier: 'pro', startedAt: at(500) },
    said(10, ' Welcome. '),
    interim(12),
    interim(14),
    said(20, 'Good morning.'),
    interim(22),
    said(25, '  '),
    said(30, 'Let us begin.', 0.5),
    { type: 'session_end', endedAt: at(60), reason: 'user-stopped' },
  ]);

  // "Welcome." has neither an interim result nor an earlier final, so it starts with the session
  // at 1; the second `session_start` is ignored. "Good morning." starts at its first interim, 12,
  // not 14. The blank final at 25 gives no chunk, but it uses up the interim at 22 and becomes the
  // previous end for "Let us begin.".
  const { chunks, sessions } = await read(0, 100);

  expect(chunks.map(({ text, startMs, endMs }) => [text, startMs, endMs])).toEqual([
    ['Welcome.', at(1), at(10)],
    ['Good morning.', at(12), at(20)],
    ['Let us begin.', at(25), at(30)],
  ]);
  // The number in the id is the zero-based line in the log, so interims and blank finals count
  // too.
  expect(chunks[2]).toMatchObject({ id: `${sessionId}#8`, confidence: 0.5, provider: 'relay' });
  expect(sessions).toMatchObject([{ startedAtMs: at(1), endedAtMs: at(60), endReason: 'user-stopped' }]);
});

it('gives a verse as its reference and hashes', async () => {
  // A verse without words keeps its reference and gets no hashes, while one with a blank reference
  // is left out.
  writeSession(dir, 0, [verse(5, 'John 3:16', WORDS), verse(6, 'Psalm 23'), verse(7, ' ', WORDS)]);

  const { verseDetections } = await read(0, 10);
  expect(verseDetections).toEqual([
    { reference: 'John 3:16', detectedAt: at(5), checkRunKeys: overlapRunKeys(WORDS) },
    { reference: 'Psalm 23', detectedAt: at(6), checkRunKeys: [] },
  ]);
});

it('loses only the bad lines, and tells a crash from them', async () => {
  writeSession(dir, 0, [
    said(1, 'One.'),
    '{"type":',
    '[]',
    { type: 'transcript', isFinal: true, timestamp: at(2) },
    { type: 'transcript', isFinal: true, text: 'No time', confidence: 1 },
    { type: 'written-by-a-newer-version' },
    said(3, 'Two.'),
    '{"type":"transcript","text":"Thr',
  ]);

  // The four are the broken JSON, the array, the transcript without text and the one without a
  // time. An unknown event type is not counted, and the broken last line is reported as truncated
  // instead.
  const { chunks, skippedLines, sessions } = await read(0, 10);
  expect(chunks.map(({ text }) => text)).toEqual(['One.', 'Two.']);
  expect([skippedLines, sessions]).toMatchObject([
    4,
    [{ truncatedLastLine: true, endedAtMs: null, lastEventMs: at(3) }],
  ]);
});

test('a window takes what arrived in it, both ends included, from every session', async () => {
  // The files are written out of order, so the expected order can only come from sorting.
  writeSession(dir, 50, [said(60, 'Third.'), said(70, 'Late.')]);
  writeSession(dir, 0, [said(9, 'Early.'), said(10, 'First.'), said(20, 'Second.')]);
  writeSession(dir, 61, [said(61, 'After.')]);

  const { chunks, sessions } = await read(10, 60);
  expect(chunks.map(({ text }) => text)).toEqual(['First.', 'Second.', 'Third.']);
  // These logs have no `session_start`, so the start comes from the file name. The session at 61
  // begins after the window and is passed over by its name alone.
  expect(sessions.map(({ startedAtMs }) => startedAtMs)).toEqual([at(0), at(50)]);
});

test('a file that was last written before the window is never opened', async () => {
  const name = `sermon-${writeSession(dir, 0, [said(10, 'Old.')])}.jsonl`;
  // `utimesSync` takes seconds, while `at` gives milliseconds.
  const write = (seconds: number) => utimesSync(join(dir, name), at(seconds) / 1000, at(seconds) / 1000);

  // The reader allows five seconds of slack: 4 + 5 = 9 lies before the window's start at 10, so
  // the file is skipped, whereas 5 + 5 = 10 does not.
  write(4);
  expect((await read(10, 20)).chunks).toEqual([]);
  write(5);
  expect((await read(10, 20)).chunks).toHaveLength(1);
});

it('reads on past a file that it cannot read, and warns without naming it', async () => {
  const warn = vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.stubEnv('LOG_LEVEL', 'warn');
  writeSession(dir, 0, [said(1, 'Heard.')]);
  // A folder with the name of a session log passes the name check, and then fails when it is read
  // as a file.
  mkdirSync(join(dir, 'sermon-2026-03-01T10-00-02-000Z.jsonl'));

  expect(await read(0, 10)).toMatchObject({ unreadableFiles: 1, chunks: [{ text: 'Heard.' }] });
  expect(warn.mock.calls.join()).not.toContain('sermon-');
});

it('finds nothing where the program has never listened, and refuses a window that runs backwards', async () => {
  // A window of a single moment is valid; only a start later than the end is refused.
  expect(await read(0, 0)).toMatchObject({ chunks: [], sessions: [], unreadableFiles: 0 });
  await expect(read(1, 0)).rejects.toThrow(RangeError);
});
