/*
 * Remembers which items are folded in the grid and which one is being renamed. Changes put a new
 * Set in place of the old one.
 */
import { slicePatcher } from '../slicePatcher';
import { registerSliceReset } from '../sliceResets';
import type { SetState } from '../unifiedState';

export interface GridViewSlice {
  foldedItemIds: ReadonlySet<string>;
  renamingItemId: string | null;
  toggleItemFolded(id: string): void;
  unfoldItem(id: string): void;
  startItemRename(id: string): void;
  stopItemRename(): void;
}

/**
 * Resets reuse this same Set, so it must not be changed in place.
 */
const INITIAL_GRID_VIEW = { foldedItemIds: new Set<string>(), renamingItemId: null };

export function createGridViewSlice(set: SetState): GridViewSlice {
  const patch = slicePatcher(set, 'gridView');
  registerSliceReset(() => patch(INITIAL_GRID_VIEW));

  return {
    ...INITIAL_GRID_VIEW,

    toggleItemFolded: (id) =>
      patch(({ foldedItemIds }) => ({ foldedItemIds: foldedItemIds.symmetricDifference(new Set([id])) })),

    // Answers null for an item that is not folded, so no new Set is made for nothing.
    unfoldItem: (id) =>
      patch(({ foldedItemIds }) =>
        foldedItemIds.has(id) ? { foldedItemIds: foldedItemIds.difference(new Set([id])) } : null,
      ),

    startItemRename: (renamingItemId) => patch({ renamingItemId }),
    stopItemRename: () => patch(({ renamingItemId }) => (renamingItemId ? { renamingItemId: null } : null)),
  };
}
