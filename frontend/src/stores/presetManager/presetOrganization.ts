import { create } from 'zustand';
import type { PresetSortKey } from '@/utils/presetManager/libraryList';

interface PresetOrganization {
  searchQuery: string;
  sortBy: PresetSortKey;
  /** While anything is selected, a plain click on a card selects too. */
  selectedPresets: ReadonlySet<string>;
  setSearchQuery(searchQuery: string): void;
  setSortBy(sortBy: PresetSortKey): void;
  togglePresetSelection(id: string): void;
  deselectPresets(ids: readonly string[]): void;
  clearSelection(): void;
}

export const usePresetOrganization = create<PresetOrganization>()((set, get) => ({
  searchQuery: '',
  sortBy: 'modified',
  selectedPresets: new Set(),
  // A selected card that the search hides would be deleted unseen.
  setSearchQuery: (searchQuery) => set({ searchQuery, selectedPresets: new Set() }),
  setSortBy: (sortBy) => set({ sortBy }),
  togglePresetSelection: (id) =>
    set({ selectedPresets: get().selectedPresets.symmetricDifference(new Set([id])) }),
  deselectPresets: (ids) => set({ selectedPresets: get().selectedPresets.difference(new Set(ids)) }),
  clearSelection: () => set({ selectedPresets: new Set() }),
}));
