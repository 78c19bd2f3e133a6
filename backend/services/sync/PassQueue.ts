import { createLogger } from '@backend/utils/logger';
import { errorMessage } from '@shared/utils/errorName';
import { StaleContextError } from './onlyWhileCurrent';

const logger = createLogger('SyncPasses');

type Pass = () => Promise<void>;

/** An engine's work against the cloud happens in passes, and those of one queue take turns. None ever rejects. */
export class PassQueue {
  private tail: Promise<void> = Promise.resolve();
  private waiting: Promise<void> | null = null;

  constructor(private readonly engine: 'library' | 'media') {}

  run(pass: Pass): Promise<void> {
    this.tail = this.tail.then(pass).catch((error: unknown) => {
      // The engine was stopped meanwhile, or serves another team: what the pass still had to do is void.
      if (error instanceof StaleContextError) return;
      logger.warn('Sync pass failed', { engine: this.engine, error: errorMessage(error) });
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
