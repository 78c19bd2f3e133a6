import { useEffect, useState } from 'react';
import { loadThemes } from '@/services/presetManager/loadThemes';
import { usePresetOrganization } from '@/stores/presetManager/presetOrganization';
import { usePresetStore } from '@/stores/presets/presetStore';
import type { LibraryFilter } from '@/utils/presetManager/libraryList';
import { loadPresetEditor } from './PresetEditorShell';
import { PresetGrid } from './PresetGrid';
import { PresetManagerHeader } from './PresetManagerHeader';

export function PresetManager({ onClose }: { onClose(): void }) {
  const [filter, setFilter] = useState<LibraryFilter>('all');

  useEffect(() => {
    void usePresetStore.getState().refresh().then(loadThemes);
    // Fetched ahead; a failure is reported when the editor is opened.
    loadPresetEditor().catch(() => {});

    const listening = new AbortController();
    window.addEventListener('preset:refresh', () => void usePresetStore.getState().refresh(), listening);

    return () => {
      listening.abort();
      usePresetOrganization.getState().clearSelection();
    };
  }, []);

  function changeFilter(chosen: LibraryFilter) {
    // A selected card that the filter hides would be deleted unseen.
    usePresetOrganization.getState().clearSelection();
    setFilter(chosen);
  }

  return (
    <>
      <PresetManagerHeader filter={filter} onFilterChange={changeFilter} onClose={onClose} />
      <PresetGrid filter={filter} />
    </>
  );
}
