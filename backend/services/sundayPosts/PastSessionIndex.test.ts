/*
 * Runs the index over real files in a temporary folder, with a spy around the summarizer that
 * records which names it is given. The folder is listed before any session exists, then with two,
 * then after one has grown and the other is gone.
 */
import { appendFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { at, said, verse, writeSession } from '@backend/services/sessionTranscripts/testing/writeSession';
import { tempFolder } from '@backend/testing/tempFolder';
import { expect, test, vi } from 'vitest';
import { PastSessionIndex } from './PastSessionIndex';
import { summarizeSessions } from './sessionSummaries';

test('a session is read once, and again only after it has grown', async () => {
  const dir = join(tempFolder(), 'session-transcripts');
  const read = vi.fn((names: string[]) => summarizeSessions(dir, names));
  const index = new PastSessionIndex(dir, read);
  expect(await index.list()).toEqual({ sessions: [], unreadableFiles: 0 });

  const second = writeSession(dir, 100, [said(110, 'Two.'), verse(120, 'John 3:16')]);
  const first = writeSession(dir, 0, [said(10, 'One.')]);
  // Both calls start before either has finished, so they must share one read.
  const [{ sessions }] = await Promise.all([index.list(), index.list()]);
  expect(sessions).toMatchObject([
    { sessionId: first, startedAtMs: at(0), lastEventMs: at(10), finalChunks: 1, verseDetections: 0 },
    { sessionId: second, finalChunks: 1, verseDetections: 1 },
  ]);

  appendFileSync(join(dir, `sermon-${first}.jsonl`), `\n${JSON.stringify(said(20, 'More.'))}`);
  rmSync(join(dir, `sermon-${second}.jsonl`));
  expect((await index.list()).sessions).toMatchObject([{ sessionId: first, finalChunks: 2 }]);
  // The empty listing read nothing, the shared one read two files, and the last read only the
  // grown one.
  expect(read.mock.calls.map(([names]) => names.length)).toEqual([2, 1]);
});
