import { createLogger } from '@backend/utils/logger';
import { errorMessage } from '@shared/utils/errorName';
import { StaleContextError } from './EngineContext';

const logger = createLogger('LibrarySyncEngine');

type Pass = () => Promise<void>;

/** Everything that library sync does against the cloud happens in a pass, and passes take turns. None ever rejects. */
export class PassQueue {
  private tail: Promise<void> = Promise.resolve();
  private waiting: Promise<void> | null = null;

  run(pass: Pass): Promise<void> {
    this.tail = this.tail.then(pass).catch((error: unknown) => {
      // The engine was stopped meanwhile, or serves another team: what the pass still had to do is void.
      if (error instanceof StaleContextError) return;
      logger.warn('Library sync pass failed', { error: errorMessage(error) });
    });
    return this.tail;
  }

  /** For passes that do the same: one that has not begun serves all who ask until it does. */
  runOnce(pass: Pass): Promise<void> {
    this.waiting ??= this.run(() => {
      this.waiting = null;
      return pass();
    });
    return this.waiting;
  }

  whenIdle(): Promise<void> {
    return this.tail;
  }
}
