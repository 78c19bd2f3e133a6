/*
 * Restores the canonical confidence presets as soon as the preset store says it is initialized. A
 * failure is reported and leaves the component that uses the hook running.
 */
import { useEffect } from 'react';
import { restoreCanonicalConfidencePresets } from '@/services/stage/confidencePresetSeeding';
import { usePresetStore } from '@/stores/presets/presetStore';
import { reportLabelledError } from '@/utils/errorReporting';

export function useConfidencePresetSeeding(): void {
  const isLibraryListed = usePresetStore((state) => state.isInitialized);

  useEffect(() => {
    if (!isLibraryListed) return;

    restoreCanonicalConfidencePresets().catch((error) =>
      reportLabelledError('Confidence preset initialization failed', error),
    );
  }, [isLibraryListed]);
}
