/*
 * Marks pile up in memory until `flush` turns them into one payload, empties the fields and hands
 * the payload to `send`; with nothing marked it sends nothing.
 */
import type { LibraryBodyKind } from '@cloud/sync/limits';
import type { LibraryChangedPayload } from '@shared/sync/library';

/** Gathers what a pass changes, so that a hundred items make one notice and not a hundred. */
export class SyncPassNotifier {
  private readonly kinds = new Set<LibraryBodyKind>();
  /**
   * A set, so an item marked twice before a flush counts once in `conflictCount`.
   */
  private readonly conflicts = new Set<string>();
  private roleRefused = 0;
  private copyrightRemoved = 0;
  private foldersRefused: LibraryChangedPayload['foldersRefused'];

  constructor(private readonly send: (payload: LibraryChangedPayload) => void) {}

  get conflictCount(): number {
    return this.conflicts.size;
  }

  markChanged(kind: LibraryBodyKind): void {
    this.kinds.add(kind);
  }

  /** By the cloud id of the version that won. */
  markConflict(itemId: string): void {
    this.conflicts.add(itemId);
  }

  markRoleRefused(): void {
    this.roleRefused += 1;
  }

  forgetRoleRefused(): void {
    this.roleRefused = 0;
  }

  markCopyrightRemoved(): void {
    this.copyrightRemoved += 1;
  }

  /**
   * The last reason given replaces an earlier one.
   */
  markFoldersRefused(reason: 'limit' | 'other'): void {
    this.foldersRefused = reason;
  }

  flush(): void {
    const { kinds, conflicts, roleRefused, copyrightRemoved, foldersRefused } = this;
    // One conflict alone sums to 1 and is sent, with `kinds` empty.
    if (kinds.size + conflicts.size + roleRefused + copyrightRemoved === 0 && !foldersRefused) return;

    const payload: LibraryChangedPayload = {
      kinds: [...kinds],
      ...(conflicts.size > 0 && { conflictItemIds: [...conflicts] }),
      ...(roleRefused > 0 && { roleRefusedCount: roleRefused }),
      ...(copyrightRemoved > 0 && { copyrightRemovedCount: copyrightRemoved }),
      ...(foldersRefused && { foldersRefused }),
    };
    // The payload holds copies of both sets, so clearing them leaves it whole. Resetting first
    // also keeps marks made while `send` runs for the next flush.
    this.reset();
    this.send(payload);
  }

  private reset(): void {
    this.kinds.clear();
    this.conflicts.clear();
    this.roleRefused = 0;
    this.copyrightRemoved = 0;
    this.foldersRefused = undefined;
  }
}
