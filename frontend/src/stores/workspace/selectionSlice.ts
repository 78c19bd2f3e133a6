import { createRendererLogger } from '@/utils/logger';
import { anyOutputLive } from '../live/liveSelectors';
import { slicePatcher } from '../slicePatcher';
import { registerSliceReset } from '../sliceResets';
import type { GetState, SetState, UnifiedState } from '../unifiedState';

interface Selection {
  selectedIds: ReadonlySet<string>;
  /** Where a range selection starts from. */
  anchorId: string | null;
  lastSelectedId: string | null;
  /** Whether this is the slide that was shown last, which showing has selected and not the hand. */
  followsShow: boolean;
}

export interface SelectionSlice extends Selection {
  selectOnly(id: string): void;
  /** For a slide on its way to the screens. A step that is not the operator's leaves alone what the hand has marked. */
  selectShown(id: string, isOperatorsStep: boolean): void;
  toggleSelect(id: string): void;
  rangeSelect(fromId: string, toId: string, orderedIds: readonly string[]): void;
  selectMultiple(ids: Iterable<string>): void;
  clearSelection(): void;
  /** What has left the service is no longer selected. */
  forgetMissing(): void;
  setAnchor(id: string | null): void;
  isSelected(id: string): boolean;
  getSelectedIds(): string[];
  getSelectionCount(): number;
}

const logger = createRendererLogger('Selection');

const NOTHING_SELECTED: Selection = {
  selectedIds: new Set(),
  anchorId: null,
  lastSelectedId: null,
  followsShow: false,
};

const only = (id: string): Selection => ({
  ...NOTHING_SELECTED,
  selectedIds: new Set([id]),
  anchorId: id,
  lastSelectedId: id,
});

/**
 * While an audience watches, a slide that only showing has selected is not marked: no key deletes it, and what the hand
 * selects starts anew.
 */
export function selectIsOnlyShown(state: UnifiedState): boolean {
  return state.selection.followsShow && anyOutputLive(state);
}

export function selectIsMarked(state: UnifiedState, id: string): boolean {
  return state.selection.selectedIds.has(id) && !selectIsOnlyShown(state);
}

export function createSelectionSlice(set: SetState, get: GetState): SelectionSlice {
  const patch = slicePatcher(set, 'selection');
  const clearSelection = () => patch(NOTHING_SELECTED);
  registerSliceReset(clearSelection);

  return {
    ...NOTHING_SELECTED,

    selectOnly: (id) => patch(only(id)),

    selectShown: (id, isOperatorsStep) =>
      patch(({ followsShow }) =>
        isOperatorsStep || followsShow ? { ...only(id), followsShow: true } : null,
      ),

    toggleSelect(id) {
      if (selectIsOnlyShown(get())) clearSelection();

      patch((selection) => {
        const selectedIds = new Set(selection.selectedIds);
        if (!selectedIds.delete(id)) selectedIds.add(id);

        const anchorId = selectedIds.size === 0 ? null : (selection.anchorId ?? id);
        return { selectedIds, anchorId, lastSelectedId: id, followsShow: false };
      });
    },

    rangeSelect(fromId, toId, orderedIds) {
      const fromIndex = orderedIds.indexOf(fromId);
      const toIndex = orderedIds.indexOf(toId);
      if (fromIndex < 0 || toIndex < 0) {
        logger.error('rangeSelect FAILED - ids not found', { fromId, fromIndex, toId, toIndex });
        return;
      }

      const span = orderedIds.slice(Math.min(fromIndex, toIndex), Math.max(fromIndex, toIndex) + 1);
      patch({ selectedIds: new Set(span), anchorId: fromId, lastSelectedId: toId, followsShow: false });
    },

    selectMultiple: (ids) => patch({ selectedIds: new Set(ids), followsShow: false }),
    clearSelection,

    forgetMissing() {
      const { slides, groups } = get().timeline;
      const isMissing = (id: string | null) => id !== null && !slides.has(id) && !groups.has(id);

      patch(({ selectedIds, anchorId, lastSelectedId }) => {
        if (![...selectedIds, anchorId, lastSelectedId].some(isMissing)) return null;
        return {
          selectedIds: new Set([...selectedIds].filter((id) => !isMissing(id))),
          anchorId: isMissing(anchorId) ? null : anchorId,
          lastSelectedId: isMissing(lastSelectedId) ? null : lastSelectedId,
        };
      });
    },

    setAnchor: (anchorId) => patch({ anchorId }),
    isSelected: (id) => get().selection.selectedIds.has(id),
    getSelectedIds: () => [...get().selection.selectedIds],
    getSelectionCount: () => get().selection.selectedIds.size,
  };
}
