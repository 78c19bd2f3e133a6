import { create } from 'zustand';
import type { PresetSortKey, SortDirection } from '@/utils/presetManager/libraryList';

interface PresetOrganization {
  searchQuery: string;
  sortBy: PresetSortKey;
  sortDirection: SortDirection;
  selectedPresets: ReadonlySet<string>;
  /** Empty unless cards are being dragged. */
  draggedPresetIds: readonly string[];
  setSearchQuery(searchQuery: string): void;
  clearSearch(): void;
  setSortBy(sortBy: PresetSortKey): void;
  toggleSortDirection(): void;
  togglePresetSelection(id: string): void;
  deselectPresets(ids: readonly string[]): void;
  clearSelection(): void;
  startDrag(ids: readonly string[]): void;
  endDrag(): void;
}

export const usePresetOrganization = create<PresetOrganization>()((set, get) => ({
  searchQuery: '',
  sortBy: 'modified',
  sortDirection: 'desc',
  selectedPresets: new Set(),
  draggedPresetIds: [],
  // A selected card that the search hides would be deleted unseen.
  setSearchQuery: (searchQuery) => set({ searchQuery, selectedPresets: new Set() }),
  clearSearch: () => set({ searchQuery: '' }),
  setSortBy: (sortBy) => set({ sortBy }),
  toggleSortDirection: () => set({ sortDirection: get().sortDirection === 'asc' ? 'desc' : 'asc' }),
  togglePresetSelection: (id) =>
    set({ selectedPresets: get().selectedPresets.symmetricDifference(new Set([id])) }),
  deselectPresets: (ids) => set({ selectedPresets: get().selectedPresets.difference(new Set(ids)) }),
  clearSelection: () => set({ selectedPresets: new Set() }),
  startDrag: (draggedPresetIds) => set({ draggedPresetIds }),
  endDrag: () => set({ draggedPresetIds: [] }),
}));

/** While anything is selected, a plain click on a card selects too. */
export const selectIsMultiSelectMode = (state: PresetOrganization): boolean => state.selectedPresets.size > 0;

/** What a menu or a drag that starts on a card is about: the whole selection when the card is part of it. */
export function presetIdsActedOn(id: string): string[] {
  const { selectedPresets } = usePresetOrganization.getState();
  return selectedPresets.has(id) ? [...selectedPresets] : [id];
}
