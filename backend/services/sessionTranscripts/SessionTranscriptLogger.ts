import { appendFileSync, closeSync, mkdirSync, openSync } from 'node:fs';
import { join } from 'node:path';
import { writeFileAtomicSync } from '@backend/utils/files/writeFileAtomic';
import { createLogger } from '@backend/utils/logger';
import { errorFields } from '@shared/utils/errorName';
import { renderPartialHeader, renderPartialLine, renderSessionSummary } from './renderSessionSummary';
import {
  type BroadcastVerse,
  sessionFileNames,
  type TranscribedSpeech,
  type TranscriptEvent,
} from './transcriptFormat';

interface OpenSession {
  eventLogPath: string;
  /** The file handle of the event log, from its first line on. */
  eventLog?: number;
  summaryPath: string;
  startedAt: number;
  /** All of them, since the summary is made at the end. */
  events: TranscriptEvent[];
  /** Lines that the unfinished summary does not have yet. */
  waiting: string[];
  hasPartialSummary: boolean;
  flushTimer?: NodeJS.Timeout;
}

const PARTIAL_FLUSH_DELAY_MS = 30_000;
const FAILURE_WINDOW_MS = 60_000;

const log = createLogger('SessionTranscriptLogger');

/**
 * Writes down what each listening session heard. Every event reaches the disk at once, so that a crash loses none. A
 * failure costs the transcript, and never the session.
 */
export class SessionTranscriptLogger {
  private session: OpenSession | null = null;

  constructor(private readonly folder: string) {}

  /** `tier` is a label for the session. Gives the function that ends it, unless another has taken its place. */
  start(tier: string): (reason?: string) => void {
    this.stop('restarted');

    const startedAt = Date.now();
    const names = sessionFileNames(startedAt);
    this.guard('start', () => mkdirSync(this.folder, { recursive: true }));

    const session: OpenSession = {
      eventLogPath: join(this.folder, names.eventLog),
      summaryPath: join(this.folder, names.summary),
      startedAt,
      events: [],
      waiting: [],
      hasPartialSummary: false,
    };
    this.session = session;
    this.write({ type: 'session_start', tier, startedAt });
    return (reason) => {
      if (session === this.session) this.stop(reason);
    };
  }

  logTranscript(chunk: Omit<TranscribedSpeech, 'type'>): void {
    const event: TranscribedSpeech = { type: 'transcript', ...chunk };
    this.write(event);
    if (chunk.isFinal) this.addToPartialSummary(event);
  }

  logVerseBroadcast(verse: Omit<BroadcastVerse, 'type'>): void {
    const event: BroadcastVerse = { type: 'verse_broadcast', ...verse };
    this.write(event);
    this.addToPartialSummary(event);
  }

  /** Also writes the summary. Without an open session it does nothing. */
  stop(reason?: string): void {
    const { session } = this;
    if (!session) return;

    clearTimeout(session.flushTimer);
    this.write({ type: 'session_end', endedAt: Date.now(), reason });
    this.session = null;
    this.guard('close', () => {
      if (session.eventLog !== undefined) closeSync(session.eventLog);
    });
    this.guard('summary', () =>
      writeFileAtomicSync(session.summaryPath, renderSessionSummary(session.events)),
    );
  }

  private write(event: TranscriptEvent): void {
    const { session } = this;
    if (!session) return;

    session.events.push(event);
    this.guard('write', () => {
      session.eventLog ??= openSync(session.eventLogPath, 'a');
      appendFileSync(session.eventLog, `${JSON.stringify(event)}\n`);
    });
  }

  private addToPartialSummary(event: TranscribedSpeech | BroadcastVerse): void {
    const { session } = this;
    if (!session) return;

    session.waiting.push(renderPartialLine(event));
    session.flushTimer ??= setTimeout(() => this.flush(session), PARTIAL_FLUSH_DELAY_MS).unref();
  }

  private flush(session: OpenSession): void {
    const header = session.hasPartialSummary ? '' : renderPartialHeader(session.startedAt);
    const lines = `${session.waiting.join('\n')}\n`;

    session.flushTimer = undefined;
    session.waiting = [];
    session.hasPartialSummary = true;
    this.guard('partial summary', () => appendFileSync(session.summaryPath, header + lines));
  }

  /** The message of a failed write would name a path, and with it the user. */
  private guard(action: string, run: () => void): void {
    try {
      run();
    } catch (error) {
      log.throttle(action, FAILURE_WINDOW_MS, 'error', 'Session transcript not written', {
        action,
        ...errorFields(error),
      });
    }
  }
}
