const KEEP_ALIVE_MS = 25_000;

type SentMessage = [id: number, content: [unknown]];

/** The messages to one page, each kept until the page has said that it has it. */
export class Outbox {
  #messages: SentMessage[] = [];
  #lastId = 0;
  #wake = () => {};

  push(message: unknown): void {
    this.#lastId += 1;
    this.#messages.push([this.#lastId, [message]]);
    this.#wake();
  }

  /** What the page does not have yet. Waits for a message when there is none, or for the next call of this. */
  async take(acknowledgedId: number): Promise<SentMessage[]> {
    this.#wake();
    this.#messages = this.#messages.filter(([id]) => id > acknowledgedId);

    if (this.#messages.length === 0) {
      const keepAlive = setTimeout(() => this.push('noop'), KEEP_ALIVE_MS).unref();
      await new Promise<void>((resolve) => {
        this.#wake = resolve;
      });
      clearTimeout(keepAlive);
    }
    return this.#messages;
  }
}
