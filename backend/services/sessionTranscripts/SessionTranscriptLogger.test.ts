/*
 * Runs the logger on a real temporary folder under a fake clock and checks the files it leaves
 * behind. The event log is read back through `readTranscriptWindow`, and the summary is compared
 * as text. The helpers share `dir` and `transcript`, which are made anew before each test.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { beforeEach, expect, it, vi } from 'vitest';
import { readTranscriptWindow } from './readTranscriptWindow';
import { SessionTranscriptLogger } from './SessionTranscriptLogger';

let dir: string;
let transcript: SessionTranscriptLogger;

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2026-03-01T10:00:00.000Z') });
  // This subfolder is not created here: `start` has to make it, and the last test puts a file in
  // its place.
  dir = join(tempFolder(), 'session-transcripts');
  transcript = new SessionTranscriptLogger(dir);
});

const say = (text: string, isFinal = true) =>
  transcript.logTranscript({ text, isFinal, confidence: 0.9125, provider: 'relay', timestamp: Date.now() });
const showVerse = (verseText: string) =>
  transcript.logVerseBroadcast({
    displayText: 'John 3:16',
    book: 'John',
    chapter: 3,
    verseStart: 16,
    verseText,
    confidence: 1,
    provider: 'unified-pipeline',
    detectedAt: Date.now(),
  });
const read = (extension: string) =>
  readdirSync(dir)
    .filter((name) => name.endsWith(extension))
    .sort()
    .map((name) => readFileSync(join(dir, name), 'utf8'));

it('writes what the reader of past services finds', async () => {
  // With no session open this is dropped, as are the words after `stop`, so the summary counts
  // only two chunks.
  say('Before the session');
  transcript.start('smart');
  // The interim result dates the utterance: the chunk starts at 10:00:00 although its final words
  // come two seconds later.
  say('turn', false);
  vi.advanceTimersByTime(2000);
  say('Turn with me');
  showVerse('For God so loved | the\nworld');
  vi.advanceTimersByTime(60_000);
  transcript.stop('user-stopped');
  say('After it');

  // File modification times come from the real clock, not the fake one. A window from 0 lets the
  // file through whatever its time is.
  const found = await readTranscriptWindow({ dir, fromMs: 0, toMs: Date.now() });
  expect(found).toMatchObject({
    chunks: [{ text: 'Turn with me', startMs: Date.parse('2026-03-01T10:00:00.000Z') }],
    verseDetections: [{ reference: 'John 3:16' }],
    sessions: [{ endReason: 'user-stopped', endedAtMs: Date.now() }],
    skippedLines: 0,
  });

  // The partial summary was flushed during the long wait, and `stop` has replaced it. The duration
  // is 2 s + 60 s = 62 s, and 0.9125 rounds to 91.3%.
  const [summary = ''] = read('.md');
  expect(summary).toContain('- **Duration:** 1m 2s\n- **End reason:** user-stopped');
  expect(summary).toContain('- **Transcript chunks:** 2 (1 final, 1 interim)\n- **Verses broadcast:** 1');
  expect(summary).toContain('| 100% | unified-pipeline | For God so loved \\| the world |');
  expect(summary).toMatch(/\(91\.3%, relay\) — Turn with me/);
});

it('keeps the summary up to date for a crash, half a minute behind, without interim words', () => {
  transcript.start('smart');
  say('Ama', false);
  vi.advanceTimersByTime(60_000);
  expect(read('.md')).toEqual([]);

  say('Amazing');
  // The timer started with "Amazing" and "grace" does not restart it, so both are written 30 s
  // after the first. "how sweet" then begins a new wait.
  vi.advanceTimersByTime(20_000);
  say('grace');
  vi.advanceTimersByTime(10_000);
  say('how sweet');
  const [partial = ''] = read('.md');
  expect(partial).toContain('_In progress.');
  // The heading also contains a dash followed by text, so the first match is dropped.
  expect(partial.match(/— .*$/gm)?.slice(1)).toEqual(['— Amazing', '— grace']);

  vi.advanceTimersByTime(30_000);
  // The dot does not match a line break, so this also proves that the second flush added no second
  // header between the lines.
  expect(read('.md')[0]).toMatch(/— grace\n.*— how sweet\n$/);
});

it('ends the session that is still open when another starts', () => {
  transcript.start('smart');
  // The file names are made from the start time, so the clock must move for the second session to
  // get its own files.
  vi.advanceTimersByTime(5);
  transcript.start('smart');

  expect(read('.jsonl')).toHaveLength(2);
  expect(read('.md')).toEqual([expect.stringContaining('- **End reason:** restarted')]);
  expect(read('.md')[0]).toMatch(/## Final Transcripts\n\n_None\._/);
});

it('lets listening go on where nothing can be written', () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  // A plain file where the folder belongs makes creating the folder and opening the log fail. None
  // of it may throw, and the logged errors must not carry the spoken words.
  writeFileSync(dir, 'in the way');

  transcript.start('smart');
  say('Secret words');
  transcript.stop();
  expect(errors.mock.calls.join()).not.toContain('Secret');
});
