import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const TEN_O_CLOCK = Date.parse('2026-03-01T10:00:00.000Z');

/** The time so many seconds after ten. */
export const at = (seconds: number) => TEN_O_CLOCK + seconds * 1000;

export const interim = (seconds: number) => ({
  type: 'transcript',
  text: 'and',
  isFinal: false,
  confidence: 0.4,
  timestamp: at(seconds),
});

/** What was said, and when its last word arrived. */
export const said = (seconds: number, text: string, confidence = 0.95) => ({
  type: 'transcript',
  text,
  isFinal: true,
  confidence,
  provider: 'relay',
  timestamp: at(seconds),
});

/** An utterance of two seconds. */
export const speech = (seconds: number, text: string, confidence?: number) => [
  interim(seconds - 2),
  said(seconds, text, confidence),
];

export const verse = (seconds: number, displayText: string, verseText?: string) => ({
  type: 'verse_broadcast',
  displayText,
  verseText,
  detectedAt: at(seconds),
});

/** Writes the event log of a session that began so many seconds after ten. Texts go in as they are. */
export function writeSession(dir: string, startSeconds: number, events: (object | string)[]): string {
  const sessionId = new Date(at(startSeconds)).toISOString().replace(/[:.]/g, '-');
  const lines = events.flat().map((event) => (typeof event === 'string' ? event : JSON.stringify(event)));

  mkdirSync(dir, { recursive: true });
  writeFileSync(join(dir, `sermon-${sessionId}.jsonl`), lines.join('\n'));
  return sessionId;
}
