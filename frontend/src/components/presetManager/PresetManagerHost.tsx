/*
 * Mounts the preset manager, the category chooser and the editor side by side, each opened by the
 * modal store. It also turns a pending preset id, left in the intent store, into an open editor.
 */
import { Suspense, useEffect } from 'react';
import { loadOnDemand, Modal } from '@/components/ui';
import { LazyEditorBoundary } from '@/components/workspace/LazyEditorBoundary';
import { editPreset } from '@/services/presetManager/presetActions';
import { usePresetManagerModal } from '@/stores/presetManager/presetManagerModal';
import { usePresetEditorIntentStore } from '@/stores/presets/presetEditorIntentStore';
import { PresetCategoryChooser } from './PresetCategoryChooser';
import { PresetEditorShell } from './PresetEditorShell';

/**
 * The import sits inside the function, so the manager's code isn't loaded along with this host.
 * The component is picked out by name because its module has no default export.
 */
const PresetManager = loadOnDemand(async () => (await import('./PresetManager')).PresetManager);

/** The preset manager's window, and the two that it leads to. */
export function PresetManagerHost() {
  const isOpen = usePresetManagerModal((state) => state.isOpen);
  const onClose = usePresetManagerModal((state) => state.closePresetManager);
  const { pendingPresetId, clearIntent } = usePresetEditorIntentStore();

  useEffect(() => {
    if (pendingPresetId === null) return;

    editPreset(pendingPresetId);
    // Cleared once handled. If the id stayed, a second request for the same preset would leave the
    // effect's dependencies unchanged, and nothing would open.
    clearIntent();
  }, [pendingPresetId, clearIntent]);

  return (
    <>
      <LazyEditorBoundary open={isOpen} onClose={onClose}>
        <Modal
          bare
          open={isOpen}
          onClose={onClose}
          size="lg"
          aria-label="Preset manager"
          className="h-[85vh]"
        >
          <Suspense>
            <PresetManager onClose={onClose} />
          </Suspense>
        </Modal>
      </LazyEditorBoundary>
      <PresetCategoryChooser />
      <PresetEditorShell />
    </>
  );
}
