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

const EVENT_LOG_NAME = /^sermon-((\d{4}-\d\d-\d\d)T(\d\d)-(\d\d)-(\d\d)-(\d{3})Z)\.jsonl$/;

export function sessionTranscriptsDir(userDataPath: string): string {
  return join(userDataPath, SESSION_TRANSCRIPTS_DIRNAME);
}

/** An event log is named after the moment at which its session began, which is the session's id too. */
export function parseSessionFilename(name: string): { sessionId: string; startMs: number } | null {
  const [, sessionId = '', date, hour, minute, second, fraction] = EVENT_LOG_NAME.exec(name) ?? [];
  const startMs = Date.parse(`${date}T${hour}:${minute}:${second}.${fraction}Z`);

  return Number.isNaN(startMs) ? null : { sessionId, startMs };
}
