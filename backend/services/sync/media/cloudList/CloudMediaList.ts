import type { CloudMedia } from './CloudMedia';

/** The church's photos and videos. It begins empty with every run, because the library's pull only tells of changes. */
export class CloudMediaList {
  /** Everything has been listed once. Until then, what is missing here may be in the cloud all the same. */
  isComplete = false;
  /** The cloud has never told of any file, not even of a deleted one. */
  isBlank = true;
  private readonly byItemId = new Map<string, CloudMedia>();
  private byLocalId = new Map<string, CloudMedia>();

  take(rows: readonly CloudMedia[]): void {
    if (rows.length > 0) this.isBlank = false;
    for (const row of rows) {
      if (row.isDeleted) this.byItemId.delete(row.itemId);
      else this.byItemId.set(row.itemId, row);
    }
    this.indexByLocalId();
  }

  drop(itemId: string): void {
    this.byItemId.delete(itemId);
    this.indexByLocalId();
  }

  private indexByLocalId(): void {
    // Should a file be there twice, every computer must mean the same one.
    const items = this.list().sort((a, b) => (a.itemId < b.itemId ? 1 : -1));
    this.byLocalId = new Map(items.map((item) => [item.localId, item]));
  }

  list(): CloudMedia[] {
    return [...this.byItemId.values()];
  }

  /** By either of its ids. */
  find(id: string): CloudMedia | undefined {
    return this.byLocalId.get(id) ?? this.byItemId.get(id);
  }
}
