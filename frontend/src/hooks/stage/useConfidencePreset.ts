/*
 * Picks a preset id from the settings, reads its document from the preset store's cache and
 * normalizes it for the target. An uncached document is asked for once, and 'loading' is returned
 * until it shows up in the cache or proves to be missing.
 */
import type { ConfidenceTarget } from '@shared/presets/document';
import { useEffect, useMemo, useState } from 'react';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { type ConfidencePreset, normalizeConfidencePreset } from '@/utils/stage/confidencePreset';

const logger = createRendererLogger('ConfidenceMonitor');

/** The stage display that the settings choose for a kind of content; null when there is none to be had. */
export function useConfidencePreset(target: ConfidenceTarget): ConfidencePreset | 'loading' | null {
  const presetId = useUnifiedStore(
    ({ settings: { confidenceMonitor } }) =>
      confidenceMonitor.presetMapping[target] ?? confidenceMonitor.defaultPresetId,
  );
  const document = usePresetStore((state) => (presetId ? state.presetCache.get(presetId) : undefined));
  // Kept by id, so a missing preset is not asked for again while another choice in the settings
  // still loads.
  const [failedIds, setFailedIds] = useState<readonly string[]>([]);
  const isLoading = presetId !== null && !document && !failedIds.includes(presetId);

  useEffect(() => {
    if (!isLoading) return;

    usePresetStore
      .getState()
      .getPreset(presetId)
      .then((loaded) => {
        // Nothing is kept here on success: the subscription to the cache brings the document in.
        if (loaded) return;

        logger.warn('Confidence preset not found (will not retry):', { presetId });
        setFailedIds((ids) => [...ids, presetId]);
      });
  }, [isLoading, presetId]);

  const preset = useMemo(
    () => (document ? normalizeConfidencePreset(document, target) : null),
    [document, target],
  );
  return isLoading ? 'loading' : preset;
}
