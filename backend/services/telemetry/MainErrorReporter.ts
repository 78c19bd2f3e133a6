import { randomUUID } from 'node:crypto';
import { getRecentLogLines } from '@backend/utils/logger';
import { describeError, MAX_ERROR_REPORTS } from '@shared/telemetry/describeError';
import {
  makeTelemetrySessionId,
  type TelemetryConsent,
  type TelemetryEnvelope,
} from '@shared/telemetry/envelope';

interface ReporterOptions {
  enqueue(envelope: TelemetryEnvelope): void;
  /** Throws while there is none. */
  getInstallId(): string;
  getOrigin(): Pick<TelemetryEnvelope, 'app' | 'device'>;
}

/** Turns each error that the main process logs into one report, and holds them until it may send them. */
export class MainErrorReporter {
  private readonly sessionId = makeTelemetrySessionId();
  private readonly seen = new Set<string>();
  private consent: TelemetryConsent | null = null;
  private held: TelemetryEnvelope[] = [];
  private sentCount = 0;
  private isReporting = false;

  constructor(private readonly options: ReporterOptions) {}

  setConsent(consent: TelemetryConsent): void {
    this.consent = consent;
    if (consent === 'opted-out') this.held = [];
    this.release();
  }

  /** A sink of the logger. What goes wrong here must not be logged, or it would report itself. */
  report(namespace: string, message: string, error: Error | undefined): void {
    if (this.isReporting || this.consent === 'opted-out') return;
    if (this.sentCount + this.held.length >= MAX_ERROR_REPORTS) return;

    const key = `${namespace}\n${message}`;
    if (this.seen.has(key)) return;
    this.seen.add(key);

    this.isReporting = true;
    try {
      this.held.push({
        eventId: randomUUID(),
        kind: 'error.report',
        v: 1,
        timestamp: new Date().toISOString(),
        sessionId: this.sessionId,
        teamId: null,
        ...this.options.getOrigin(),
        props: describeError({ namespace, message, error, recentLines: getRecentLogLines() }, 'main'),
      });
      this.release();
    } finally {
      this.isReporting = false;
    }
  }

  private release(): void {
    if (this.consent !== 'opted-in' || this.held.length === 0) return;

    const installId = this.options.getInstallId();
    for (const envelope of this.held.splice(0)) {
      this.options.enqueue({ ...envelope, installId });
      this.sentCount += 1;
    }
  }
}
