import { overlapRunKeys } from '@shared/sundayPosts/wordOverlap';
import { isRecord } from '@shared/utils/isRecord';
import { SESSION_EVENT } from './transcriptFormat';

/** What was said between two pauses. Both times are those of its arrival, which come after the speech. */
export interface TranscriptChunk {
  id: string;
  sessionId: string;
  text: string;
  /** From 0 to 1. */
  confidence: number;
  provider: string;
  startMs: number;
  endMs: number;
}

/** A verse that was heard and shown. Its words are hashed here, and go no further. */
export interface VerseDetection {
  reference: string;
  detectedAt: number;
  checkRunKeys: string[];
}

export interface SessionInfo {
  sessionId: string;
  startedAtMs: number;
  /** Null after a crash, when only `lastEventMs` tells how far the session got. */
  endedAtMs: number | null;
  endReason: string | null;
  lastEventMs: number;
  /** A crash cut the last line short. */
  truncatedLastLine: boolean;
}

export interface SessionTranscript {
  session: SessionInfo;
  chunks: TranscriptChunk[];
  verseDetections: VerseDetection[];
  skippedLines: number;
}

type Event = Record<string, unknown>;

const INTERIM_MARK = '"isFinal":false';

const isTime = (value: unknown): value is number => Number.isFinite(value);
const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

/** Reads a whole event log. A bad line costs only itself, and a newer program's events are passed over. */
export function parseSessionTranscript(
  sessionId: string,
  fileStartMs: number,
  raw: string,
): SessionTranscript {
  const lines = raw.trimEnd().split('\n');
  const reader = new SessionReader(sessionId, fileStartMs);

  for (const [index, line] of lines.entries()) {
    if (line.trim() === '' || (index < lines.length - 2 && reader.knowsAlready(line))) continue;

    const event = parseLine(line);
    if (isRecord(event)) reader.read(event, index);
    else if (event === undefined && index === lines.length - 1)
      reader.result.session.truncatedLastLine = true;
    else reader.result.skippedLines += 1;
  }
  return reader.result;
}

function parseLine(line: string): unknown {
  try {
    return JSON.parse(line);
  } catch {
    return undefined;
  }
}

class SessionReader {
  readonly result: SessionTranscript;
  private hasStarted = false;
  /** When the words that are now being spoken began to arrive. */
  private utteranceStartMs: number | null = null;
  private lastFinalMs: number | null = null;

  constructor(sessionId: string, fileStartMs: number) {
    this.result = {
      session: {
        sessionId,
        startedAtMs: fileStartMs,
        endedAtMs: null,
        endReason: null,
        lastEventMs: fileStartMs,
        truncatedLastLine: false,
      },
      chunks: [],
      verseDetections: [],
      skippedLines: 0,
    };
  }

  /**
   * Nearly all lines are interim results, which only tell when an utterance began. Within speech the mark cannot occur,
   * since its quotes would be escaped.
   */
  knowsAlready(line: string): boolean {
    return this.utteranceStartMs !== null && line.includes(INTERIM_MARK);
  }

  read(event: Event, index: number): void {
    const { session } = this.result;

    switch (event.type) {
      case SESSION_EVENT.start:
        if (this.hasStarted || !isTime(event.startedAt)) return;
        this.hasStarted = true;
        session.startedAtMs = event.startedAt;
        this.noteTime(event.startedAt);
        return;

      case SESSION_EVENT.transcript:
        if (!isTime(event.timestamp)) this.result.skippedLines += 1;
        else this.readSpeech(event, event.timestamp, index);
        return;

      case SESSION_EVENT.verseBroadcast:
        if (isTime(event.detectedAt)) this.readVerse(event, event.detectedAt);
        return;

      case SESSION_EVENT.end:
        if (!isTime(event.endedAt)) return;
        session.endedAtMs = event.endedAt;
        session.endReason = typeof event.reason === 'string' ? event.reason : null;
        this.noteTime(event.endedAt);
    }
  }

  private readSpeech(event: Event, timestamp: number, index: number): void {
    const { session, chunks } = this.result;
    this.noteTime(timestamp);

    if (event.isFinal !== true) {
      this.utteranceStartMs ??= timestamp;
      return;
    }
    if (typeof event.text !== 'string' || !isTime(event.confidence)) {
      this.result.skippedLines += 1;
      return;
    }

    const heardFrom = this.utteranceStartMs ?? this.lastFinalMs ?? session.startedAtMs;
    this.utteranceStartMs = null;
    this.lastFinalMs = timestamp;

    const text = event.text.trim();
    if (!text) return;

    chunks.push({
      id: `${session.sessionId}#${index}`,
      sessionId: session.sessionId,
      text,
      confidence: event.confidence,
      provider: typeof event.provider === 'string' ? event.provider : 'unknown',
      startMs: Math.min(heardFrom, timestamp),
      endMs: timestamp,
    });
  }

  private readVerse({ displayText, verseText }: Event, detectedAt: number): void {
    this.noteTime(detectedAt);

    const reference = textOf(displayText);
    if (!reference) return;
    this.result.verseDetections.push({
      reference,
      detectedAt,
      checkRunKeys: overlapRunKeys(textOf(verseText)),
    });
  }

  private noteTime(timeMs: number): void {
    const { session } = this.result;
    session.lastEventMs = Math.max(session.lastEventMs, timeMs);
  }
}
