/*
 * Wires a stored queue, an uploader and an error reporter together. Events from callers are
 * checked and queued, errors from the logger reach the same queue through the reporter, and the
 * uploader empties it on a timer or when more than a batch waits. The uploader asks for consent at
 * every batch, while the reporter has to be told of each change.
 */
import { openOrBeginAnew } from '@backend/db/sqliteSafety/openOrBeginAnew';
import type { TelemetryEvent } from '@cloud/telemetry';
import {
  type TelemetryConsent,
  type TelemetryEnvelope,
  telemetryEnvelopeSchema,
} from '@shared/telemetry/envelope';
import { errorFields } from '@shared/utils/errorName';
import { addMainErrorSink, createLogger } from '../../utils/logger';
import type { HttpResult } from '../cloud/httpResult';
import { OutboxQueue } from '../outbox/OutboxQueue';
import { MainErrorReporter } from './MainErrorReporter';
import { TelemetryUploader, UPLOAD_BATCH_SIZE } from './TelemetryUploader';

interface PipelineOptions {
  dbPath: string;
  getConsent(): TelemetryConsent | null;
  getInstallId(): string;
  getOrigin(): Pick<TelemetryEnvelope, 'app' | 'device'>;
  isOnline(): boolean;
  post(events: TelemetryEvent[]): Promise<HttpResult>;
}

const log = createLogger('TelemetryHandler');

/** Takes usage events of both processes from here to the publisher, through restarts and times without a network. */
export class TelemetryPipeline {
  private readonly queue: OutboxQueue<TelemetryEnvelope>;
  private readonly uploader: TelemetryUploader;
  private readonly errors: MainErrorReporter;

  constructor(options: PipelineOptions) {
    // The event id is the key of a row, in the column named for deduplication. The age for pruning
    // is three days, and the uploader is what calls for the pruning.
    this.queue = new OutboxQueue({
      db: openOrBeginAnew(options.dbPath),
      tableName: 'telemetry_queue',
      dedupColumn: 'event_id',
      retryIndexName: 'idx_next_retry',
      cap: 10_000,
      pruneAgeMs: 3 * 24 * 60 * 60_000,
      loggerContext: 'TelemetryQueue',
    });
    this.uploader = new TelemetryUploader({ ...options, queue: this.queue });
    this.errors = new MainErrorReporter({
      ...options,
      // Reports go straight to the queue, past the schema check and the early upload in `enqueue`,
      // so they leave with the next timed upload.
      enqueue: (envelope) => this.queue.enqueue(envelope.eventId, envelope),
    });
  }

  start(): void {
    this.uploader.start();
    // Errors logged before this call do not reach the reporter.
    addMainErrorSink((...logged) => this.errors.report(...logged));
  }

  stop(): void {
    this.uploader.stop();
  }

  /** One event that cannot be taken costs only itself. */
  enqueue(envelopes: unknown[]): void {
    let malformed = 0;

    for (const candidate of envelopes) {
      const envelope = telemetryEnvelopeSchema.safeParse(candidate).data;
      // The try stands inside the loop so that a failed write for one event does not keep the rest
      // from being queued.
      try {
        if (envelope) this.queue.enqueue(envelope.eventId, envelope);
        else malformed += 1;
      } catch (error) {
        log.warn('Failed to enqueue telemetry envelope', errorFields(error));
      }
    }

    if (malformed > 0) log.warn(`Dropped ${malformed} malformed telemetry envelopes`);
    // Exactly 25 waiting events stay for the timer; the 26th starts an upload. If one is already
    // running, this call does nothing.
    if (this.queue.size() > UPLOAD_BATCH_SIZE) void this.uploader.upload();
  }

  size(): number {
    return this.queue.size();
  }

  upload(): Promise<void> {
    return this.uploader.upload();
  }

  setConsent(consent: TelemetryConsent): void {
    // Reaches only the reporter. It neither empties the queue, which is the work of `purge`, nor
    // changes what `getConsent` tells the uploader.
    this.errors.setConsent(consent);
  }

  /** Answers how many events were deleted. Those that a failure leaves here are never sent. */
  purge(): number {
    try {
      const count = this.queue.purgeAll();
      log.info('Telemetry queue purged on consent revocation', { count });
      return count;
    } catch (error) {
      log.warn('Failed to purge telemetry queue', errorFields(error));
      // Zero can mean an empty queue or a failed deletion; only the log tells which.
      return 0;
    }
  }
}
