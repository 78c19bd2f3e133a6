import { createLogger } from '@backend/utils/logger';
import type { LibraryBodyKind } from '@cloud/sync/limits';
import { BACKGROUND_SLICE_MS, createPacer } from '@shared/utils/createPacer';
import { errorMessage } from '@shared/utils/errorName';
import { itemKey } from './EngineContext';

const logger = createLogger('LibrarySyncEngine');

export interface LocalChange {
  kind: LibraryBodyKind;
  localId: string;
  isDelete: boolean;
}

/**
 * What the stores tell of saves and deletes. Nobody who saves waits for sync: changes are taken in a moment later, and an
 * import of thousands as one batch.
 */
export class LocalChangeInbox {
  private changes = new Map<string, LocalChange>();
  private handling: Promise<void> | null = null;

  constructor(
    private readonly handle: (change: LocalChange) => void,
    private readonly onHandled: () => void,
  ) {}

  add(change: LocalChange): void {
    this.changes.set(itemKey(change), change);
    this.handling ??= this.handleAll().finally(() => {
      this.handling = null;
    });
  }

  /** Settles once everything told so far is in the ledger. */
  async whenHandled(): Promise<void> {
    while (this.handling) await this.handling;
  }

  clear(): void {
    this.changes.clear();
  }

  private async handleAll(): Promise<void> {
    const pace = createPacer(BACKGROUND_SLICE_MS);
    await new Promise((resolve) => setImmediate(resolve));

    while (this.changes.size > 0) {
      const [[key, change] = []] = this.changes;
      if (!key || !change) break;

      this.changes.delete(key);
      this.handleOne(change);
      await pace();
    }
    this.onHandled();
  }

  private handleOne(change: LocalChange): void {
    try {
      this.handle(change);
    } catch (error) {
      // The next pass finds the item by itself.
      const reason = { kind: change.kind, error: errorMessage(error) };
      logger.warn('Library change notification failed', reason);
    }
  }
}
