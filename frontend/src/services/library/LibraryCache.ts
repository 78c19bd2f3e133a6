import type { Result } from '@shared/bridge/contract';
import { createRendererLogger } from '@/utils/logger';
import { isOvenPage } from '@/utils/pageRoute';

const log = createRendererLogger('Library');

export interface LibraryBridge<Item> {
  /** Rejects when the table cannot be read. */
  readAll(): Promise<Item[]>;
  upsert(item: Item): Promise<Result>;
}

/** The page's copy of one library table. A change shows at once and is taken back if the write fails. */
export class LibraryCache<Item extends { id: string }> {
  protected items = new Map<string, Item>();
  private readonly bridge: LibraryBridge<Item> | undefined;
  private readonly ready: Promise<void>;
  private hasLoadFailed = false;

  constructor(
    name: string,
    /** Dispatched on the window after every change. */
    private readonly changeEvent: string,
    bridge: LibraryBridge<Item> | undefined,
  ) {
    this.bridge = isOvenPage() ? undefined : bridge;
    if (!bridge) log.warn(`${name} library bridge unavailable — running in-memory (nothing persists)`);

    this.ready = this.refresh().catch((error: unknown) => {
      this.hasLoadFailed = true;
      log.error(`${name} library hydration failed:`, error);
      this.notify();
    });
  }

  /** Settles after the first load, and never rejects. */
  whenReady(): Promise<void> {
    return this.ready;
  }

  loadFailed(): boolean {
    return this.hasLoadFailed;
  }

  /** Reads the whole table again. On failure it rejects and keeps the copy. */
  async refresh(): Promise<void> {
    const items = await this.bridge?.readAll();
    if (items) this.items = new Map(items.map((item) => [item.id, item]));
    this.hasLoadFailed = false;
    this.notify();
  }

  /** Rejects when the write fails. */
  protected async store(item: Item): Promise<void> {
    const before = this.items.get(item.id);
    this.items.set(item.id, item);
    this.notify();

    try {
      const reply = await this.bridge?.upsert(item);
      if (reply && !reply.ok) throw new Error(reply.error);
    } catch (error) {
      // A later change of the same record must outlive this failure.
      if (this.items.get(item.id) === item) this.putBack(item.id, before);
      throw error;
    }
  }

  private putBack(id: string, item: Item | undefined): void {
    if (item) this.items.set(id, item);
    else this.items.delete(id);
    this.notify();
  }

  private notify(): void {
    window.dispatchEvent(new Event(this.changeEvent));
  }
}
