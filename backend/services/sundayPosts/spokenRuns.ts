import type {
  SessionInfo,
  TranscriptChunk,
} from '@backend/services/sessionTranscripts/parseSessionTranscript';
import type { SpokenRun } from '@shared/bridge/sundayPosts';

const SENTENCE_END = /[.?!]["”')\]]*\s*$/;

function endsSentence(text: string): boolean {
  return SENTENCE_END.test(text);
}

/** Groups what was kept of the speech into runs without a gap. `chunks` are all of the window's, cut ones included. */
export function buildSpokenRuns(
  chunks: readonly TranscriptChunk[],
  sessions: readonly SessionInfo[],
  keptIds: ReadonlySet<string>,
  windowFromMs: number,
): { runs: SpokenRun[]; cutChunks: number } {
  const runs: SpokenRun[] = [];
  // A session that began inside the window begins with a sentence.
  const isAtSentenceStart = new Map(
    sessions.map(({ sessionId, startedAtMs }) => [sessionId, startedAtMs >= windowFromMs]),
  );
  let openSessionId: string | null = null;

  for (const { id, sessionId, text, confidence, startMs } of chunks) {
    if (keptIds.has(id)) {
      if (sessionId !== openSessionId) {
        runs.push({ startsClean: isAtSentenceStart.get(sessionId) ?? false, chunks: [] });
      }
      runs.at(-1)?.chunks.push({ text, confidence, atMs: startMs });
    }
    openSessionId = keptIds.has(id) ? sessionId : null;
    isAtSentenceStart.set(sessionId, endsSentence(text));
  }
  return { runs, cutChunks: chunks.filter(({ id }) => !keptIds.has(id)).length };
}
