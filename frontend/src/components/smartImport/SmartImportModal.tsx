/*
 * Opens the song import in a modal whose content is loaded on demand. Whether it is open is kept
 * in the unified store; whether an import is running is reported up by the steps, and while it
 * runs the modal refuses to close.
 */
import { Suspense, useState } from 'react';
import { loadOnDemand, Modal } from '@/components/ui';
import { LazyEditorBoundary } from '@/components/workspace/LazyEditorBoundary';
import { useDestinationIntentStore } from '@/stores/guides/destinationIntentStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

const SmartImportSteps = loadOnDemand(async () => (await import('./SmartImportSteps')).SmartImportSteps);

/** Brings songs and slides over from other programs. Each opening starts afresh. */
export function SmartImportModal() {
  const isOpen = useUnifiedStore((state) => state.modals.showSmartImportModal);
  const [isImporting, setIsImporting] = useState(false);

  function close() {
    // Guards each way of closing, since the boundary, the modal and the steps are all given this
    // function.
    if (!isImporting) useUnifiedStore.getState().modals.setShowSmartImportModal(false);
  }

  // Leaves the request to open the songs browser in its store first, then closes the modal.
  function showSongs() {
    useDestinationIntentStore.getState().requestOpen('songs-browser');
    close();
  }

  return (
    <LazyEditorBoundary open={isOpen} onClose={close}>
      <Modal
        open={isOpen}
        onClose={close}
        bare
        size="md"
        aria-label="Import from other apps"
        className="h-[70vh] max-h-160"
      >
        <Suspense>
          <SmartImportSteps onImportingChange={setIsImporting} onShowSongs={showSongs} onClose={close} />
        </Suspense>
      </Modal>
    </LazyEditorBoundary>
  );
}
