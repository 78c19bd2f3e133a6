import { randomUUID } from 'node:crypto';

const KEPT_FOR_MS = 60_000;

/** Large messages on their way. Each waits under a ticket, which goes by the pipe, until it is claimed once. */
class Parcels<Content> {
  readonly #waiting = new Map<string, Content>();

  deposit(content: Content): string {
    const ticket = randomUUID();
    this.#waiting.set(ticket, content);
    // Its page may be gone before it comes to claim it.
    setTimeout(() => this.#waiting.delete(ticket), KEPT_FOR_MS).unref();
    return ticket;
  }

  claim(ticket: string): Content | undefined {
    const content = this.#waiting.get(ticket);
    this.#waiting.delete(ticket);
    return content;
  }
}

export class ParcelOffice {
  readonly fromPages = new Parcels<Uint8Array>();
  readonly toPages = new Parcels<Blob>();
}
