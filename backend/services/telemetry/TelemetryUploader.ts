/*
 * Empties the telemetry queue into the cloud, one batch per pass. Each pass first drops rows that
 * are too old, unreadable or tried too often, then checks consent and network, and only then
 * posts. Delivered and refused batches are deleted, while those worth another attempt get a later
 * due time. A flag keeps passes from overlapping, since two at once could send the same rows
 * twice.
 */
import { createLogger } from '@backend/utils/logger';
import type { TelemetryEvent } from '@cloud/telemetry';
import type { TelemetryConsent, TelemetryEnvelope } from '@shared/telemetry/envelope';
import type { HttpResult } from '../cloud/httpResult';
import type { OutboxQueue } from '../outbox/OutboxQueue';

interface UploaderOptions {
  queue: OutboxQueue<TelemetryEnvelope>;
  /** Null while the page has not said. */
  getConsent(): TelemetryConsent | null;
  isOnline(): boolean;
  post(events: TelemetryEvent[]): Promise<HttpResult>;
}

export const UPLOAD_BATCH_SIZE = 25;
const DEAD_LETTER_SCAN = 4 * UPLOAD_BATCH_SIZE;
const MAX_ATTEMPTS = 24;
const UPLOAD_INTERVAL_MS = 30_000;
const FIRST_UPLOAD_MS = 1000;
const MAX_BACKOFF_MS = 60 * 60_000;
const RETRY_LOG_WINDOW_MS = 10 * 60_000;

const log = createLogger('TelemetryUploader');

/** Sends the waiting events in batches, and keeps at it until each is delivered, refused or too old to matter. */
export class TelemetryUploader {
  private timer: NodeJS.Timeout | undefined;
  private isUploading = false;

  constructor(private readonly options: UploaderOptions) {}

  start(): void {
    // A second call would otherwise start another interval and lose the handle of the first.
    if (this.timer) return;

    // Both timers are unref'd, so waiting for the next upload does not keep the process alive.
    this.timer = setInterval(() => this.upload(), UPLOAD_INTERVAL_MS).unref();
    setTimeout(() => this.upload(), FIRST_UPLOAD_MS).unref();
  }

  stop(): void {
    clearInterval(this.timer);
  }

  /** Sends one batch. Returns at once while another is under way. Never rejects. */
  async upload(): Promise<void> {
    if (this.isUploading) return;

    this.isUploading = true;
    try {
      await this.uploadBatch();
    } catch (error) {
      log.warn('Telemetry upload failed', error);
    } finally {
      // Reset in `finally`, because a flag left standing after an error would stop every later
      // upload.
      this.isUploading = false;
    }
  }

  private async uploadBatch(): Promise<void> {
    const { queue, getConsent, isOnline, post } = this.options;
    if (queue.size() === 0) return;

    // Comes before the checks on consent and network, so old rows are cleared even while nothing
    // may be sent.
    this.dropDeadLetters();
    const consent = getConsent();
    if (consent !== 'opted-in') {
      // Opting out deletes what waits, but a deletion can fail.
      if (consent !== 'opted-out') return;
      // What is left after this names no installation and may still go out, such as the notice of
      // the opt-out itself. No await lies between the consent check and the post, so consent
      // cannot change in between.
      this.dropTraceable();
    }
    // Leaves before any row is touched, so time spent offline does not use up attempts.
    if (!isOnline()) return;

    const rows = queue.takeNextBatch(UPLOAD_BATCH_SIZE);
    // A row whose payload is null yields no event but stays in `rows`, so it is removed or
    // postponed together with the others.
    const events = rows.flatMap(({ payload }) => (payload ? [toWireEvent(payload)] : []));
    if (events.length === 0) return;

    const result = await post(events);
    const count = events.length;
    if (!result.ok && result.retryable) {
      const { kind } = result.error;
      const fields = { kind, status: result.status, count };
      const message = 'Telemetry flush failed; will retry on next drain';
      log.throttle('flush-retry', RETRY_LOG_WINDOW_MS, 'warn', message, fields);
      // The whole batch is postponed, as the answer does not say which event was at fault.
      queue.bumpAttempts(rows, nextAttemptAt);
      return;
    }

    if (!result.ok) {
      const { kind, message } = result.error;
      log.warn('Dropping batch on non-retryable failure', { kind, status: result.status, message, count });
    }
    // Reached by refused batches as well as delivered ones. Keeping a refused batch would have it
    // sent and refused again.
    queue.removeByIds(rows.map(({ id }) => id));
  }

  private dropDeadLetters(): void {
    const { queue } = this.options;
    const tooOld = queue.prune();
    // Looks at no more than 100 rows a pass, four batches' worth; further ones wait for a later
    // pass.
    const hopeless = queue
      .takeNextBatch(DEAD_LETTER_SCAN)
      .filter(({ payload, attempts }) => payload === null || attempts >= MAX_ATTEMPTS);
    queue.removeByIds(hopeless.map(({ id }) => id));

    const count = tooOld + hopeless.length;
    if (count > 0) log.info('Dropped dead-lettered telemetry rows', { count });
  }

  /** All that names this installation. */
  private dropTraceable(): void {
    const { queue } = this.options;
    const traceable = queue.takeNextBatch(queue.size()).filter(({ payload }) => payload?.installId);
    queue.removeByIds(traceable.map(({ id }) => id));
  }
}

function nextAttemptAt(attempts: number): number {
  const delayMs = Math.min(attempts * UPLOAD_INTERVAL_MS, MAX_BACKOFF_MS);
  // The random factor runs from 0.75 to just under 1.25, which spreads out the retries of many
  // installations. A first failure waits 22.5 to 37.5 s, a fourth 90 to 150 s.
  return Date.now() + delayMs * (0.75 + Math.random() / 2);
}

/**
 * Taking `app` and `device` out first lets an event without them through: its system fields then
 * read `unknown`, and missing ids become null.
 */
function toWireEvent({ app, device, ...event }: TelemetryEnvelope): TelemetryEvent {
  return {
    event_id: event.eventId,
    event_name: event.kind,
    timestamp: event.timestamp,
    session_id: event.sessionId ?? null,
    install_id: event.installId ?? null,
    team_id: event.teamId ?? null,
    user_id: null,
    properties: event.props,
    system: {
      app_version: app?.version ?? 'unknown',
      os: device?.os ?? 'unknown',
      os_version: device?.osVersion ?? 'unknown',
      arch: device?.arch ?? 'unknown',
      locale: device?.locale ?? 'unknown',
    },
  };
}
