import type { Result } from '@shared/bridge/contract';
import { nameForAll, type SharedItem, sharedIdOf } from '@shared/sync/sharedId';
import { compareLibraryNames } from '@shared/utils/compareLibraryNames';
import { randomTag } from '@shared/utils/randomTag';
import { createRendererLogger } from '@/utils/logger';
import { isOvenPage } from '@/utils/pageRoute';

const log = createRendererLogger('Library');

export interface LibraryBridge<Item> {
  /** Rejects when the table cannot be read. */
  readAll(): Promise<Item[]>;
  upsert(item: Item): Promise<Result>;
  bulkUpsert(items: Item[]): Promise<Result>;
  remove(id: string): Promise<Result>;
  clearAll(): Promise<Result>;
}

type EditListener<Item> = (before: Item, after: Item) => void;

function setOrDelete<Item>(items: Map<string, Item>, id: string, item: Item | undefined): void {
  if (item) items.set(id, item);
  else items.delete(id);
}

/** The page's copy of one library table. A change shows at once and is taken back if the write fails. */
export class LibraryCache<Item extends SharedItem> {
  protected items = new Map<string, Item>();
  /** What the table is known to hold, which is what a failed write falls back to. */
  private confirmed = new Map<string, Item>();
  private sorted: readonly Item[] | undefined;
  private bySharedId: ReadonlyMap<string, Item> | undefined;
  private changeCount = 0;
  private readonly editListeners = new Set<EditListener<Item>>();
  private readonly bridge: LibraryBridge<Item> | undefined;
  private firstLoad: Promise<void> | undefined;
  private status: 'loading' | 'ready' | 'failed' = 'loading';

  constructor(
    private readonly name: string,
    /** Dispatched on the window after every change. */
    private readonly changeEvent: string,
    bridge: LibraryBridge<Item> | undefined,
  ) {
    this.bridge = isOvenPage() ? undefined : bridge;
    if (!bridge) log.warn(`${name} library bridge unavailable — running in-memory (nothing persists)`);
  }

  /** Reads the table, and notes a failure instead of rejecting. */
  load(): Promise<void> {
    return this.refresh().catch((error: unknown) => {
      this.status = 'failed';
      log.error(`${this.name} library hydration failed:`, error);
      this.notify();
    });
  }

  /** Starts the first load unless it has begun, and settles after it. Never rejects. */
  whenReady(): Promise<void> {
    this.firstLoad ??= this.load();
    return this.firstLoad;
  }

  isLoading(): boolean {
    return this.status === 'loading';
  }

  loadFailed(): boolean {
    return this.status === 'failed';
  }

  /** Sorted by title. The same list until the next change. */
  getAll(): readonly Item[] {
    this.sorted ??= [...this.items.values()].sort((a, b) => compareLibraryNames(a.title, b.title));
    return this.sorted;
  }

  /** By its id here, or by the one with which another computer names it. */
  protected find(id: string): Item | null {
    this.bySharedId ??= new Map(this.items.values().map((item) => [sharedIdOf(item), item]));
    return this.items.get(id) ?? this.bySharedId.get(id) ?? null;
  }

  /** The id by which a service names the item, so that every computer finds it. */
  sharedIdOf(id: string): string {
    const item = this.find(id);
    return item ? nameForAll(item, (otherId) => this.find(otherId)) : id;
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    window.addEventListener(this.changeEvent, listener);
    return () => window.removeEventListener(this.changeEvent, listener);
  };

  /** Hears of each edit and each imported correction that was made in this window, once it is saved. */
  subscribeToEdits(listener: EditListener<Item>): () => void {
    this.editListeners.add(listener);
    return () => this.editListeners.delete(listener);
  }

  generateId(): string {
    return `${this.name.toLowerCase()}_${Date.now()}_${randomTag(9)}`;
  }

  /** Reads the whole table again. On failure it rejects and keeps the copy. */
  async refresh(): Promise<void> {
    const changesBefore = this.changeCount;
    const items = await this.bridge?.readAll();
    // A change made during the read may be missing from its answer, and the next edit would then undo it.
    if (items && this.changeCount !== changesBefore) return this.refresh();

    if (items) {
      this.items = new Map(items.map((item) => [item.id, item]));
      this.confirmed = new Map(this.items);
    }
    this.status = 'ready';
    this.notify();
  }

  /** Drops records that have left the table by another way, as for Recently Deleted. Writes nothing. */
  forget(ids: readonly string[]): void {
    for (const id of ids) {
      this.items.delete(id);
      this.confirmed.delete(id);
    }
    this.notify();
  }

  async clear(): Promise<void> {
    const reply = await this.bridge?.clearAll();
    if (reply && !reply.ok) log.error(`Failed to clear ${this.name.toLowerCase()} database:`, reply.error);
    else this.forget([...this.items.keys()]);
  }

  /**
   * Stores many records exactly as given, all or none, and shows them once they are safe. Rejects on failure. Corrections
   * are those that the service follows.
   */
  async saveAll(items: Item[], corrections = new Set(items.map(({ id }) => id))): Promise<void> {
    const reply = await this.bridge?.bulkUpsert(items);
    if (reply && !reply.ok) throw new Error(reply.error);

    const replaced = items.map(({ id }) => this.items.get(id));
    for (const item of items) {
      this.items.set(item.id, item);
      this.confirmed.set(item.id, item);
    }
    this.notify();
    for (const [index, item] of items.entries())
      if (corrections.has(item.id)) this.announceEdit(replaced[index], item);
  }

  protected announceEdit(before: Item | undefined, after: Item): void {
    if (before) for (const listener of this.editListeners) listener(before, after);
  }

  /** Stores the record, or without one removes the id. Rejects when the write fails. */
  protected async write(id: string, item: Item | undefined): Promise<void> {
    setOrDelete(this.items, id, item);
    this.notify();

    try {
      const reply = await (item ? this.bridge?.upsert(item) : this.bridge?.remove(id));
      if (reply && !reply.ok) throw new Error(reply.error);
      setOrDelete(this.confirmed, id, item);
    } catch (error) {
      log.error(`Failed to ${item ? 'save' : 'delete'} ${this.name.toLowerCase()}:`, error);

      // A later change of the same record must outlive this failure.
      if (this.items.get(id) === item) {
        setOrDelete(this.items, id, this.confirmed.get(id));
        this.notify();
      }
      throw error;
    }
  }

  private notify(): void {
    this.changeCount++;
    this.sorted = undefined;
    this.bySharedId = undefined;
    window.dispatchEvent(new Event(this.changeEvent));
  }
}
