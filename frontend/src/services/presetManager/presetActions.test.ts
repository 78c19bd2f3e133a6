import { presetOf } from '@shared/presets/testing/presetOf';
import { expect, it } from 'vitest';
import { usePresetManagerModal } from '@/stores/presetManager/presetManagerModal';
import { usePresetStore } from '@/stores/presets/presetStore';
import { stubPresetLibrary } from '@/stores/presets/testing/stubPresetLibrary';
import { editPreset } from './presetActions';

it('edits the design that a slide names by the id of another computer, so that it can be saved', async () => {
  await stubPresetLibrary(presetOf([], { id: 'ours' }));
  const { catalog } = usePresetStore.getState();
  usePresetStore.setState({ catalog: catalog.map((entry) => ({ ...entry, sharedId: 'theirs' })) });

  editPreset('theirs');
  expect(usePresetManagerModal.getState().editing).toEqual({ presetId: 'ours' });
});
