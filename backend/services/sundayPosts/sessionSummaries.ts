/*
 * Reduces each transcript file to its times and counts. A failure becomes an outcome of its own,
 * so one bad file does not stop the others, and the outcomes keep the order and number of the
 * names.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { parseSessionTranscript } from '@backend/services/sessionTranscripts/parseSessionTranscript';
import { parseSessionFilename } from '@backend/services/sessionTranscripts/transcriptFormat';
import type { PastSession } from '@shared/bridge/sundayPosts';
import { errorCode } from '@shared/utils/errorName';

/** A session without its words, or the code of the failure to read it. */
export type SummaryOutcome = PastSession | { failure: string };

export async function summarizeSessions(dir: string, names: readonly string[]): Promise<SummaryOutcome[]> {
  const outcomes: SummaryOutcome[] = [];
  // One after another: a transcript has tens of megabytes.
  for (const name of names) outcomes.push(await summarize(dir, name));
  return outcomes;
}

async function summarize(dir: string, name: string): Promise<SummaryOutcome> {
  const file = parseSessionFilename(name);
  // The name is parsed first because the session's id and start come from it. Another file is
  // never opened.
  if (!file) return { failure: 'not-a-transcript' };

  try {
    const raw = await readFile(join(dir, name), 'utf8');
    const { session, chunks, verseDetections } = parseSessionTranscript(file.sessionId, file.startMs, raw);
    const { sessionId, startedAtMs, endedAtMs, lastEventMs } = session;
    // Only the lengths of the lists go on, so the words of one file need not stay in memory while
    // the next is read.
    return {
      sessionId,
      startedAtMs,
      endedAtMs,
      lastEventMs,
      finalChunks: chunks.length,
      verseDetections: verseDetections.length,
    };
  } catch (error) {
    return { failure: errorCode(error) };
  }
}
