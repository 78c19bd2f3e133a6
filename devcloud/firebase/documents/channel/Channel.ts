import { prettifyError, ZodError } from 'zod';
import { StoreError } from '../StoreError';
import { Outbox } from './Outbox';

/** One end of a conversation. A `StoreError` that it throws ends it, and the page is told why. */
export interface ChannelStream {
  receive(message: unknown): void;
  close(): void;
}

const LIFETIME_WITHOUT_REQUEST_MS = 60_000;

/** A two-way conversation over single requests: the page posts its messages, and polls for ours. */
export class Channel {
  readonly outbox = new Outbox();
  readonly #onClose: () => void;
  #stream: ChannelStream | null = null;
  #received = 0;
  #lapse: NodeJS.Timeout | undefined;

  constructor(onClose: () => void) {
    this.#onClose = onClose;
  }

  open(openStream: () => ChannelStream): void {
    this.#guard(() => {
      this.#stream = openStream();
    });
  }

  /** A page that lives on sends a request of some kind well within the minute. */
  stayOpen(): void {
    clearTimeout(this.#lapse);
    this.#lapse = setTimeout(() => this.close(), LIFETIME_WITHOUT_REQUEST_MS).unref();
  }

  /** Takes a post's messages, without those that an earlier post has brought already. */
  receive(form: URLSearchParams): void {
    const first = Number(form.get('ofs'));

    for (let index = 0; index < Number(form.get('count')); index += 1) {
      if (first + index < this.#received) continue;
      this.#received = first + index + 1;
      this.#guard(() => this.#stream?.receive(JSON.parse(form.get(`req${index}___data__`) ?? '')));
    }
  }

  close(): void {
    clearTimeout(this.#lapse);
    this.#stream?.close();
    this.#stream = null;
    this.#onClose();
  }

  #guard(step: () => void): void {
    try {
      step();
    } catch (error) {
      const refusal =
        error instanceof ZodError ? new StoreError('INVALID_ARGUMENT', prettifyError(error)) : error;
      if (!(refusal instanceof StoreError)) throw error;

      this.outbox.push(refusal.body);
      this.#stream?.close();
      this.#stream = null;
    }
  }
}
