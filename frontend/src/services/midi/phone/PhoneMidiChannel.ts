import { PHONE_MIDI_ANSWERS } from '@cloud/phoneMidi';
import type { CloudFields } from '@/services/cloud/CloudDb';
import { getPresenceDb } from '@/services/cloud/cloudClient';
import { createRendererLogger } from '@/utils/logger';

type Answer = (typeof PHONE_MIDI_ANSWERS)[number];

const logger = createRendererLogger('PhoneMidi');

/**
 * Between this computer and its seat's phone. Until `open`, and again from `close`, the seat may be another computer's: what
 * the phone says is held back, and nothing is told to it, nor kept to be told later.
 */
export class PhoneMidiChannel {
  private readonly db = getPresenceDb();
  private readonly held = new Map<string, () => void>();
  private isOpen = false;
  private isFailing = false;
  /** Of each kind, one write after the other: two that are on their way at once may arrive in any order. */
  private readonly sending = new Map<Answer, Promise<boolean>>();

  constructor(private readonly path: string) {}

  open(): void {
    this.isOpen = true;
    const held = [...this.held.values()];
    this.held.clear();
    for (const deliver of held) deliver();
  }

  close(): void {
    this.isOpen = false;
  }

  /** Answers its own clean-up. */
  listen(kind: 'watch' | 'edit', onValue: (value: unknown) => void): () => void {
    let isStopped = false;
    let stopWatching = () => {};
    const warn = () => logger.change(`listener-${kind}`, 'failed', 'warn', 'Phone MIDI listener failed');

    function deliver(value: unknown): void {
      if (!isStopped) onValue(value);
    }
    this.db
      .then((db) => {
        if (isStopped) return;
        stopWatching = db.watchValue(
          `${this.path}/${kind}`,
          (value) => {
            if (this.isOpen) deliver(value);
            else this.held.set(kind, () => deliver(value));
          },
          warn,
        );
      })
      .catch(warn);

    return () => {
      isStopped = true;
      stopWatching();
    };
  }

  /** Answers whether the phone has been told. */
  write(kind: Answer, fields: CloudFields | null): Promise<boolean> {
    const before = this.sending.get(kind);
    const sent = this.replace(kind, fields, before).then(
      () => this.noteOutcome(true),
      () => this.noteOutcome(false),
    );
    this.sending.set(kind, sent);
    return sent;
  }

  async clear(): Promise<void> {
    await Promise.all(PHONE_MIDI_ANSWERS.map((kind) => this.write(kind, null)));
  }

  private async replace(kind: Answer, fields: CloudFields | null, before?: Promise<unknown>): Promise<void> {
    await before;
    const db = await this.db;
    if (!this.isOpen) throw new Error("The seat may be another computer's");
    await db.replaceNow(`${this.path}/${kind}`, fields);
  }

  private noteOutcome(isWritten: boolean): boolean {
    if (isWritten === this.isFailing)
      logger.warn(isWritten ? 'Phone MIDI write recovered' : 'Phone MIDI write failed');
    this.isFailing = !isWritten;
    return isWritten;
  }
}
