import { useEffect } from 'react';
import { runPresetPictureSweep } from '@/services/thumbnails/pictureSweep';
import { lookUpClipUrl, useClipUrls } from '@/services/thumbnails/presetClips';

/** The address of a preset's clip, or null until one is known. A missing one is left to the sweep to record. */
export function usePresetClipUrl(presetId: string | null): string | null {
  const clip = useClipUrls((all) => (presetId ? all[presetId] : undefined));

  useEffect(() => {
    if (presetId && !clip) void lookUpClipUrl(presetId);
    if (clip?.url === null) void runPresetPictureSweep();
  }, [presetId, clip]);

  return clip?.url ?? null;
}
