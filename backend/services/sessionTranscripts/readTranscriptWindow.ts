import { readdir, readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { createLogger } from '@backend/utils/logger';
import { errorCode } from '@shared/utils/errorName';
import {
  parseSessionTranscript,
  type SessionInfo,
  type TranscriptChunk,
  type VerseDetection,
} from './parseSessionTranscript';
import { parseSessionFilename } from './transcriptFormat';

/** The modification times of some file systems are up to two seconds off. */
const MTIME_SLACK_MS = 5000;

interface TranscriptQuery {
  dir: string;
  fromMs: number;
  toMs: number;
}

export interface TranscriptWindow {
  chunks: TranscriptChunk[];
  verseDetections: VerseDetection[];
  sessions: SessionInfo[];
  skippedLines: number;
  unreadableFiles: number;
}

const log = createLogger('SessionTranscriptReader');

/** Everything that was said between two moments, both included, over all sessions. */
export async function readTranscriptWindow({
  dir,
  fromMs,
  toMs,
}: TranscriptQuery): Promise<TranscriptWindow> {
  if (!(Number.isFinite(fromMs) && Number.isFinite(toMs) && fromMs <= toMs)) {
    throw new RangeError('readTranscriptWindow: fromMs and toMs must be finite with fromMs <= toMs');
  }

  const isInside = (timeMs: number) => timeMs >= fromMs && timeMs <= toMs;
  const found: TranscriptWindow = {
    chunks: [],
    verseDetections: [],
    sessions: [],
    skippedLines: 0,
    unreadableFiles: 0,
  };
  const failures: Record<string, number> = {};

  for (const name of await listCandidateFiles(dir)) {
    const file = parseSessionFilename(name);
    if (!file || file.startMs > toMs) continue;

    try {
      // A computer keeps its transcripts for good, so a file that cannot matter is never opened.
      const path = join(dir, name);
      if ((await stat(path)).mtimeMs + MTIME_SLACK_MS < fromMs) continue;

      const raw = await readFile(path, 'utf8');
      const { session, ...read } = parseSessionTranscript(file.sessionId, file.startMs, raw);
      found.skippedLines += read.skippedLines;
      found.chunks.push(...read.chunks.filter(({ endMs }) => isInside(endMs)));
      found.verseDetections.push(...read.verseDetections.filter(({ detectedAt }) => isInside(detectedAt)));
      if (session.startedAtMs <= toMs && (session.endedAtMs ?? session.lastEventMs) >= fromMs) {
        found.sessions.push(session);
      }
    } catch (error) {
      const code = errorCode(error);
      failures[code] = (failures[code] ?? 0) + 1;
      found.unreadableFiles += 1;
    }
  }

  if (found.unreadableFiles > 0) {
    log.warn('Transcript files unreadable', { count: found.unreadableFiles, codes: failures });
  }
  found.chunks.sort((a, b) => a.endMs - b.endMs || (a.id < b.id ? -1 : 1));
  found.verseDetections.sort((a, b) => a.detectedAt - b.detectedAt);
  found.sessions.sort((a, b) => a.startedAtMs - b.startedAtMs);
  return found;
}

/** The names in the folder. There is no folder until the program has listened for the first time. */
export async function listCandidateFiles(dir: string): Promise<string[]> {
  try {
    return await readdir(dir);
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return [];
    throw error;
  }
}
