/*
 * Fills the preset manager's window with a header and, below it, either the store or the user's
 * library, as the modal store's `activeTab` says. On mount it refreshes the presets and fetches
 * the editor's code.
 */
import { useEffect, useState } from 'react';
import { loadThemes } from '@/services/presetManager/loadThemes';
import { usePresetManagerModal } from '@/stores/presetManager/presetManagerModal';
import { usePresetOrganization } from '@/stores/presetManager/presetOrganization';
import { usePresetStore } from '@/stores/presets/presetStore';
import type { LibraryFilter } from '@/utils/presetManager/libraryList';
import { NO_STORE_FILTERS } from '@/utils/store/filterStorePresets';
import { StoreTab } from '../store/StoreTab';
import { loadPresetEditor } from './PresetEditorShell';
import { PresetGrid } from './PresetGrid';
import { PresetManagerHeader } from './PresetManagerHeader';

export function PresetManager({ onClose }: { onClose(): void }) {
  const activeTab = usePresetManagerModal((state) => state.activeTab);
  // Both filters are held here because the header sets them and the body reads them. They outlast
  // a change of tab, which swaps just the body.
  const [filter, setFilter] = useState<LibraryFilter>('all');
  const [storeFilters, setStoreFilters] = useState(NO_STORE_FILTERS);

  useEffect(() => {
    // The themes wait until the refresh has succeeded; if it rejects, `loadThemes` isn't called.
    void usePresetStore.getState().refresh().then(loadThemes);
    // Fetched ahead; a failure is reported when the editor is opened.
    loadPresetEditor().catch(() => {});

    // The selection lives in a store that outlasts this component, so without this the cards would
    // still be selected at the next opening.
    return () => usePresetOrganization.getState().clearSelection();
  }, []);

  function changeFilter(chosen: LibraryFilter) {
    // A selected card that the filter hides would be deleted unseen.
    usePresetOrganization.getState().clearSelection();
    setFilter(chosen);
  }

  return (
    <>
      <PresetManagerHeader
        filter={filter}
        onFilterChange={changeFilter}
        storeFilters={storeFilters}
        onStoreFiltersChange={setStoreFilters}
        onClose={onClose}
      />
      {activeTab === 'premium' ? <StoreTab filters={storeFilters} /> : <PresetGrid filter={filter} />}
    </>
  );
}
