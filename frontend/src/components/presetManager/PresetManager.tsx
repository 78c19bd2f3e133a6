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

    return usePresetOrganization.getState().clearSelection;
  }, []);

  return (
    <>
      <PresetManagerHeader filter={filter} onFilterChange={setFilter} onClose={onClose} />
      <PresetGrid filter={filter} />
    </>
  );
}
