import { join } from 'node:path';

// A listening session leaves one event log: a JSON object to a line, in the order in which things happened. It
// holds what the microphone heard, so nothing from it may reach a log line or a report.

const SESSION_TRANSCRIPTS_DIRNAME = 'session-transcripts';

export const SESSION_EVENT = {
  start: 'session_start',
  transcript: 'transcript',
  verseBroadcast: 'verse_broadcast',
  end: 'session_end',
} as const;

/** One line of the event log. A field without a value is left out. */
export type TranscriptEvent =
  | { type: 'session_start'; tier: string; startedAt: number }
  | TranscribedSpeech
  | BroadcastVerse
  | { type: 'session_end'; endedAt: number; reason?: string };

export interface TranscribedSpeech {
  type: 'transcript';
  text: string;
  /** An interim result comes again, with more words or others. */
  isFinal: boolean;
  confidence: number;
  provider: string;
  timestamp: number;
}

export interface BroadcastVerse {
  type: 'verse_broadcast';
  displayText: string;
  book: string;
  chapter: number;
  verseStart: number;
  verseEnd?: number;
  verseText: string;
  confidence: number;
  provider: string;
  detectedAt: number;
}

const EVENT_LOG_NAME = /^sermon-((\d{4}-\d\d-\d\d)T(\d\d)-(\d\d)-(\d\d)-(\d{3})Z)\.jsonl$/;

export function sessionTranscriptsDir(userDataPath: string): string {
  return join(userDataPath, SESSION_TRANSCRIPTS_DIRNAME);
}

/** The event log, and the summary for people to read. */
export function sessionFileNames(startedAt: number): { eventLog: string; summary: string } {
  const stamp = new Date(startedAt).toISOString().replace(/[:.]/g, '-');
  return { eventLog: `sermon-${stamp}.jsonl`, summary: `sermon-${stamp}.md` };
}

/** An event log is named after the moment at which its session began, which is the session's id too. */
export function parseSessionFilename(name: string): { sessionId: string; startMs: number } | null {
  const [, sessionId = '', date, hour, minute, second, fraction] = EVENT_LOG_NAME.exec(name) ?? [];
  const startMs = Date.parse(`${date}T${hour}:${minute}:${second}.${fraction}Z`);

  return Number.isNaN(startMs) ? null : { sessionId, startMs };
}
