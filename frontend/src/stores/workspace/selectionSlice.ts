import { createRendererLogger } from '@/utils/logger';
import { slicePatcher } from '../slicePatcher';
import { registerSliceReset } from '../sliceResets';
import type { GetState, SetState } from '../unifiedState';

export interface SelectionSlice {
  selectedIds: ReadonlySet<string>;
  /** Where a range selection starts from. */
  anchorId: string | null;
  lastSelectedId: string | null;
  selectOnly(id: string): void;
  toggleSelect(id: string): void;
  rangeSelect(fromId: string, toId: string, orderedIds: readonly string[]): void;
  selectMultiple(ids: Iterable<string>): void;
  clearSelection(): void;
  setAnchor(id: string | null): void;
  isSelected(id: string): boolean;
  getSelectedIds(): string[];
  getSelectionCount(): number;
}

const logger = createRendererLogger('Selection');

const NOTHING_SELECTED = { selectedIds: new Set<string>(), anchorId: null, lastSelectedId: null };

export function createSelectionSlice(set: SetState, get: GetState): SelectionSlice {
  const patch = slicePatcher(set, 'selection');
  const clearSelection = () => patch(NOTHING_SELECTED);
  registerSliceReset(clearSelection);

  return {
    ...NOTHING_SELECTED,

    selectOnly: (id) => patch({ selectedIds: new Set([id]), anchorId: id, lastSelectedId: id }),

    toggleSelect: (id) =>
      patch((selection) => {
        const selectedIds = new Set(selection.selectedIds);
        if (!selectedIds.delete(id)) selectedIds.add(id);

        const anchorId = selectedIds.size === 0 ? null : (selection.anchorId ?? id);
        return { selectedIds, anchorId, lastSelectedId: id };
      }),

    rangeSelect(fromId, toId, orderedIds) {
      const fromIndex = orderedIds.indexOf(fromId);
      const toIndex = orderedIds.indexOf(toId);
      if (fromIndex < 0 || toIndex < 0) {
        logger.error('rangeSelect FAILED - ids not found', { fromId, fromIndex, toId, toIndex });
        return;
      }

      const span = orderedIds.slice(Math.min(fromIndex, toIndex), Math.max(fromIndex, toIndex) + 1);
      patch({ selectedIds: new Set(span), anchorId: fromId, lastSelectedId: toId });
    },

    selectMultiple: (ids) => patch({ selectedIds: new Set(ids) }),
    clearSelection,
    setAnchor: (anchorId) => patch({ anchorId }),
    isSelected: (id) => get().selection.selectedIds.has(id),
    getSelectedIds: () => [...get().selection.selectedIds],
    getSelectionCount: () => get().selection.selectedIds.size,
  };
}
