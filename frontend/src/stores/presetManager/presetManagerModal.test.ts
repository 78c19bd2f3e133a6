/*
 * Opens and closes the editor twice on one shared store, first with nothing else open and then
 * from the manager, and checks that only the second leads back there.
 */
import { expect, it } from 'vitest';
import { usePresetManagerModal } from './presetManagerModal';

it('leads from the editor back to the manager only when it was opened from there', () => {
  const { openPresetManager, openEditor, closeEditor } = usePresetManagerModal.getState();

  openEditor({ presetId: 'from-a-notice' });
  closeEditor();
  expect(usePresetManagerModal.getState()).toMatchObject({ editing: null, isOpen: false });

  openPresetManager();
  openEditor({ presetId: 'from-a-card' });
  closeEditor();
  expect(usePresetManagerModal.getState()).toMatchObject({ editing: null, isOpen: true });
});
