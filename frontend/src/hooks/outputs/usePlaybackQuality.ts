/*
 * Samples the videos under a root element at a fixed interval. The sampler gets a way to request a
 * rendition only for an output, and each verdict goes to the callback if there is one.
 */
import type { OutputRole } from '@shared/frames/outputRole';
import { type RefObject, useEffect } from 'react';
import {
  PlaybackQualitySampler,
  type PlaybackVerdict,
  SAMPLE_INTERVAL_MS,
} from '@/services/outputs/background/playbackQuality';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { type Rendition, type SurfaceKind, surfaceIdOf } from '@/utils/playback/videoSurface';

/** An output asks for the rendition that it can play smoothly. A preview only measures, and only when asked. */
export function usePlaybackQuality(
  rootRef: RefObject<HTMLElement | null>,
  { kind, role }: { kind: SurfaceKind; role: OutputRole },
  onVerdict?: (verdict: PlaybackVerdict) => void,
): void {
  useEffect(() => {
    if (kind === 'preview' && !onVerdict) return;

    const request = (rendition: Rendition) =>
      useUnifiedStore
        .getState()
        .renderQuality.requestRendition(surfaceIdOf({ kind, outputType: role }), rendition);
    // The sampler lives as long as this effect. A callback that changes at each render would
    // restart it each time, so callers should keep theirs stable.
    const sampler = new PlaybackQualitySampler(kind === 'output' ? request : undefined);

    const timer = setInterval(() => {
      // Looked up anew each time, because video elements come and go. Without a root the list is
      // empty.
      const verdict = sampler.sample(rootRef.current?.querySelectorAll('video') ?? [], Date.now());
      onVerdict?.(verdict);
    }, SAMPLE_INTERVAL_MS);

    return () => clearInterval(timer);
  }, [rootRef, kind, role, onVerdict]);
}
