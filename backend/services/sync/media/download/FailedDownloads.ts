import { createLogger } from '@backend/utils/logger';
import { backoffFor } from '../../ledger/outboxBackoff';

const logger = createLogger('MediaSyncDownload');

/** After these, the next change or the next look at the cloud tries again. */
const MAX_RETRIES = 14;

/** Files that did not arrive. Each waits for its own next try, and holds up no other meanwhile. */
export class FailedDownloads {
  private readonly tries = new Map<string, { count: number; dueAt: number }>();

  isDue(itemId: string): boolean {
    return (this.tries.get(itemId)?.dueAt ?? 0) <= Date.now();
  }

  /** Answers whether it will be tried again by itself. */
  note(itemId: string): boolean {
    const count = (this.tries.get(itemId)?.count ?? 0) + 1;
    const mayRetry = count <= MAX_RETRIES;
    this.tries.set(itemId, { count, dueAt: mayRetry ? backoffFor(count) : Number.POSITIVE_INFINITY });

    if (!mayRetry) logger.warn('Pinned media downloads still failing; waiting for the next change to retry');
    return mayRetry;
  }

  forget(itemId: string): void {
    this.tries.delete(itemId);
  }

  /** All may be tried at once. Answers whether there were any. */
  clear(): boolean {
    const hadAny = this.tries.size > 0;
    this.tries.clear();
    return hadAny;
  }

  /** Null when nothing waits. */
  nextDueAt(): number | null {
    const dueAt = Math.min(...[...this.tries.values()].map((each) => each.dueAt));
    return Number.isFinite(dueAt) ? dueAt : null;
  }
}
