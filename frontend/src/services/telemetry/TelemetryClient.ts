/*
 * Events that pass the consent and sampling check are wrapped into envelopes and buffered in
 * memory. A flush moves the whole buffer to the outbox, but only with consent given; until then
 * the buffer keeps just the latest events. A change of consent either sends the buffer or empties
 * it along with the outbox's queue.
 */
import type { RemoteConfig } from '@cloud/remoteConfig';
import type { TelemetryConsent, TelemetryEnvelope } from '@shared/telemetry/envelope';
import { redactLogText } from '@shared/utils/logRedaction';
import type { TelemetryEvent } from '@/utils/telemetry/emitTelemetry';
import { TELEMETRY_SESSION_ID } from '@/utils/telemetry/telemetrySession';
import { isWanted } from './isWanted';

interface TelemetryOptions {
  origin: Required<Pick<TelemetryEnvelope, 'installId' | 'app' | 'device'>>;
  getConsent(): TelemetryConsent;
  getSettings(): RemoteConfig['telemetry'];
  getTeamId(): string | null;
  /** The main process, which keeps events until they are delivered. */
  outbox: { enqueue(envelopes: TelemetryEnvelope[]): Promise<void>; purgeQueue(): Promise<number> };
}

const MAX_BUFFERED = 256;
/**
 * Once consent is given, this many events trigger a flush; while it is pending, the buffer grows
 * on to MAX_BUFFERED.
 */
const FULL_BUFFER = 64;

/** Collects usage events, and hands them on once the operator has agreed to that. */
export class TelemetryClient {
  private buffer: TelemetryEnvelope[] = [];

  constructor(private readonly options: TelemetryOptions) {}

  receive(event: TelemetryEvent): void {
    const { getConsent, getSettings } = this.options;
    if (!isWanted(event.kind, getConsent(), getSettings())) return;

    this.buffer.push(this.wrap(event));
    // The oldest event makes way for the newest.
    if (this.buffer.length > MAX_BUFFERED) this.buffer.shift();
    if (this.buffer.length >= FULL_BUFFER) void this.flush();
  }

  async flush(): Promise<void> {
    if (this.options.getConsent() !== 'opted-in' || this.buffer.length === 0) return;

    const { outbox } = this.options;
    // Emptied before the await, so events that arrive meanwhile start a new batch and a second
    // flush can't send these twice.
    const envelopes = this.buffer.splice(0);
    try {
      await outbox.enqueue(envelopes);
    } catch {
      // The batch itself is lost; only its size is reported, and a failure of that report is
      // swallowed.
      const props = { count: envelopes.length };
      await outbox.enqueue([this.wrap({ kind: 'telemetry.queue.dropped', v: 1, props })]).catch(() => {});
    }
  }

  /** Acts on the operator's answer: sends what has waited for it, or forgets all of it. */
  async consentChanged(): Promise<void> {
    const { getConsent, outbox } = this.options;
    const consent = getConsent();
    if (consent === 'pending') return;

    const granted = consent === 'opted-in';
    // Wrapped directly, since receive would turn it away after an opt-out.
    const news = this.wrap({ kind: 'consent.changed', v: 1, props: { granted } });

    if (granted) {
      this.buffer.unshift(news);
      return this.flush();
    }

    this.buffer = [];
    // Purged before the notice is queued, or the purge could take the notice with it.
    await outbox.purgeQueue().catch(() => 0);
    // That somebody opted out is counted, but not who.
    const { eventId, kind, v, timestamp, app, props } = news;
    await outbox.enqueue([{ eventId, kind, v, timestamp, app, props }]).catch(() => {});
  }

  /**
   * String values are redacted at the top level of props only; numbers and nested values pass
   * unchanged.
   */
  private wrap({ kind, v, props }: TelemetryEvent): TelemetryEnvelope {
    return {
      eventId: crypto.randomUUID(),
      kind,
      v,
      timestamp: new Date().toISOString(),
      sessionId: TELEMETRY_SESSION_ID,
      teamId: this.options.getTeamId(),
      ...this.options.origin,
      props: Object.fromEntries(
        Object.entries(props).map(([name, value]) => [
          name,
          typeof value === 'string' ? redactLogText(value) : value,
        ]),
      ),
    };
  }
}
