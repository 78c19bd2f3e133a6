/*
 * Queues a small event for each accepted token and passes the queue to a relay in batches, oldest
 * first, keeping it in a JSON file between runs. Construction, reporting and flushing all end in
 * the same send loop, which runs once at a time. A batch leaves the queue when it is delivered or
 * refused for good; otherwise it stays and a pause stops the loop. Changes are saved after a
 * delay, so `persistNow` has to be called before the process ends if the latest are to survive.
 */
import { randomUUID } from 'node:crypto';
import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { readJsonFileSync } from '@backend/utils/files/readJsonFile';
import { writeFileAtomicSync } from '@backend/utils/files/writeFileAtomic';
import { createLogger } from '@backend/utils/logger';
import { MAX_USAGE_BATCH, usageEventSchema } from '@cloud/onlineBibles';
import { DAY_MS } from '@shared/utils/durations';
import { errorCode, errorFields } from '@shared/utils/errorName';
import { z } from 'zod';

const MAX_QUEUED = 2000;
const MAX_AGE_MS = 30 * DAY_MS;
const SAVE_DELAY_MS = 3000;
const PAUSE_MS = 30_000;

type UsageEvent = z.infer<typeof usageEventSchema>;

const queueFileSchema = z.object({
  version: z.literal(1),
  events: z.array(usageEventSchema.extend({ at: z.number() })),
});
type QueuedEvent = z.infer<typeof queueFileSchema>['events'][number];

/** Who passes reports on to the publishers. */
export interface UsageRelay {
  isReady(): boolean;
  /** `status` is absent when no answer came. */
  send(events: UsageEvent[]): Promise<{ ok: true } | { ok: false; status?: number }>;
}

const log = createLogger('FumsReporter');

/** Tells the publishers of licensed Bibles how often their text is shown, also when that was without a network. */
export class FumsReporter {
  readonly #sessionId = randomUUID();
  readonly #queueFile: string;
  #deviceId: string | undefined;
  #queue: QueuedEvent[];
  #isSending = false;
  #pausedUntil = 0;
  #saveTimer: NodeJS.Timeout | undefined;

  /** Sends at once what the last run left. */
  constructor(
    private readonly dataFolder: string,
    private readonly relay: UsageRelay,
  ) {
    this.#queueFile = join(dataFolder, 'fums-queue.json');
    this.#queue = readJsonFileSync(this.#queueFile, queueFileSchema)?.events ?? [];
    void this.#send();
  }

  /** Reports one showing of the text that came with this token. */
  report(fumsToken: string): void {
    // Read or made at the first report, so a run without reports writes no id.
    this.#deviceId ??= readOrMakeDeviceId(join(this.dataFolder, 'fums-device-id.txt'));
    const event = usageEventSchema.safeParse({ t: fumsToken, dId: this.#deviceId, sId: this.#sessionId });
    if (!event.success) {
      if (fumsToken) log.warn('Skipped a usage report that no publisher would take');
      return;
    }

    // Beyond 2000 the oldest events fall out. The array is new each time but the event objects
    // stay the same, which the send loop relies on to recognise its batch.
    this.#change([...this.#queue, { ...event.data, at: Date.now() }].slice(-MAX_QUEUED));
    void this.#send();
  }

  /** Sends what waits without minding an earlier failure, as when somebody has signed in. */
  flushQueue(): void {
    this.#pausedUntil = 0;
    void this.#send();
  }

  persistNow(): void {
    clearTimeout(this.#saveTimer);
    this.#saveTimer = undefined;

    try {
      if (this.#queue.length === 0) rmSync(this.#queueFile, { force: true });
      else writeFileAtomicSync(this.#queueFile, JSON.stringify({ version: 1, events: this.#queue }));
    } catch (error) {
      log.warn('Usage reports could not be saved', errorFields(error));
    }
  }

  #change(queue: QueuedEvent[]): void {
    this.#queue = queue;
    // A running timer is left alone, so a burst of reports is written once, three seconds after
    // its first change, and is not put off again. It does not keep the process alive.
    this.#saveTimer ??= setTimeout(() => this.persistNow(), SAVE_DELAY_MS).unref();
  }

  async #send(): Promise<void> {
    if (this.#isSending) return;
    this.#isSending = true;

    while (this.#queue.length > 0 && this.relay.isReady() && Date.now() >= this.#pausedUntil) {
      // The limit is fixed before the wait, so an event that reaches 30 days during delivery is
      // still judged as it was when the batch was chosen.
      const oldestToSend = Date.now() - MAX_AGE_MS;
      const fresh = this.#queue.filter(({ at }) => at >= oldestToSend);
      const batch = fresh.slice(0, MAX_USAGE_BATCH);

      // With nothing but expired events the batch is empty: that counts as settled, and the filter
      // below clears them without a call to the relay.
      const isSettled = batch.length === 0 || (await this.#deliver(batch));
      // Reports have come in meanwhile, and the oldest may have been pushed out.
      if (isSettled)
        this.#change(this.#queue.filter((event) => event.at >= oldestToSend && !batch.includes(event)));
    }
    this.#isSending = false;
  }

  /** Whether these need not be sent again. */
  async #deliver(batch: QueuedEvent[]): Promise<boolean> {
    const events = batch.map(({ t, dId, sId }) => ({ t, dId, sId }));
    let result = await this.relay.send(events);
    // A passing fault gets one more try at once; 503 twice in a row then leads to the pause below.
    if (!result.ok && mayPass(result.status)) result = await this.relay.send(events);
    if (result.ok) return true;

    const { status } = result;
    // Waiting does not cure a refused sign-in, so only `flushQueue` or a new launch ends this
    // pause.
    if (status === 401 || status === 403) this.#pausedUntil = Number.POSITIVE_INFINITY;
    else if (mayPass(status)) this.#pausedUntil = Date.now() + PAUSE_MS;
    else {
      log.warn('Usage reports were refused', { count: batch.length, status });
      return true;
    }
    return false;
  }
}

function mayPass(status: number | undefined): boolean {
  return status === undefined || status === 408 || status === 429 || status >= 500;
}

function readOrMakeDeviceId(path: string): string {
  try {
    const id = readFileSync(path, 'utf8').trim();
    // A file with anything else in it is overwritten with a new id below.
    if (usageEventSchema.shape.dId.safeParse(id).success) return id;
  } catch (error) {
    if (errorCode(error) !== 'ENOENT')
      log.warn('The usage reports’ device id could not be read', errorFields(error));
  }

  const id = randomUUID();
  try {
    writeFileAtomicSync(path, id);
  } catch (error) {
    log.warn('The usage reports’ device id could not be kept', errorFields(error));
  }
  // An id that could not be written still serves for this run.
  return id;
}
