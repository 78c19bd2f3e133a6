/*
 * Chooses for each surface whether it plays the full rendition or the proxy. A drop takes effect
 * at once and starts a cooldown, while a rise is staged and taken over at the next slide boundary.
 * A floor of "proxy" overrides the surfaces' own entries. All of this is patched into the
 * renderQuality part of the store.
 */
import { onSlideBoundary } from '@/stores/live/slideBoundary';
import type { Rendition } from '@/utils/playback/videoSurface';
import { slicePatcher } from '../slicePatcher';
import type { SetState } from '../unifiedState';

/** After a drop to the proxy a surface stays on it this long, so that it does not go back and forth. */
const COOLDOWN_MS = 300_000;

type BySurface<Value> = Readonly<Record<string, Value>>;

export interface RenditionSlice {
  /** No entry means "full". */
  rendition: BySurface<Rendition>;
  pendingRendition: BySurface<Rendition>;
  /**
   * Times in milliseconds since the epoch, before which a rise is refused.
   */
  renditionCooldownUntil: BySurface<number>;
  /** "proxy" while performance mode makes every surface play proxies. */
  renditionFloor: Rendition;
  /**
   * Null when no change of the floor is waiting.
   */
  pendingRenditionFloor: Rendition | null;
  /** A drop to the proxy happens at once; a rise waits for the next slide. */
  requestRendition(surfaceId: string, wanted: Rendition): void;
  commitPendingRendition(): void;
}

/**
 * The floor only hides a surface's own entry, which counts again once the floor is back at "full".
 */
export function renditionOf({ rendition, renditionFloor }: RenditionSlice, surfaceId: string): Rendition {
  return renditionFloor === 'proxy' ? 'proxy' : (rendition[surfaceId] ?? 'full');
}

export function createRenditionSlice(set: SetState): RenditionSlice {
  const patch = slicePatcher(set, 'renderQuality');

  const requestRendition = (surfaceId: string, wanted: Rendition) =>
    patch(({ rendition, pendingRendition, renditionCooldownUntil, renditionFloor }) => {
      const { [surfaceId]: pending, ...otherPending } = pendingRendition;

      if (wanted === 'full' && renditionFloor === 'proxy') return null;
      // Asking for what already plays withdraws a rise that was waiting: a surface on the proxy
      // with "full" staged stays on the proxy. The cooldown is not started again.
      if (wanted === (rendition[surfaceId] ?? 'full'))
        return pending ? { pendingRendition: otherPending } : null;

      if (wanted === 'proxy') {
        return {
          rendition: { ...rendition, [surfaceId]: wanted },
          pendingRendition: otherPending,
          renditionCooldownUntil: { ...renditionCooldownUntil, [surfaceId]: Date.now() + COOLDOWN_MS },
        };
      }

      // A rise during the cooldown is dropped, not queued. After a drop at 10:00:00, requests for
      // "full" have no effect until 10:05:00, and the caller must then ask again.
      const isCoolingDown = Date.now() < (renditionCooldownUntil[surfaceId] ?? 0);
      return isCoolingDown || pending
        ? null
        : { pendingRendition: { ...pendingRendition, [surfaceId]: wanted } };
    });

  const commitPendingRendition = () =>
    patch(({ rendition, pendingRendition, renditionFloor, pendingRenditionFloor }) => {
      // A waiting floor of "full" is a non-empty string and so counts as a change; only null means
      // none.
      if (!pendingRenditionFloor && Object.keys(pendingRendition).length === 0) return null;

      return {
        rendition: { ...rendition, ...pendingRendition },
        pendingRendition: {},
        renditionFloor: pendingRenditionFloor ?? renditionFloor,
        pendingRenditionFloor: null,
      };
    });

  onSlideBoundary(commitPendingRendition);

  return {
    rendition: {},
    pendingRendition: {},
    renditionCooldownUntil: {},
    renditionFloor: 'full',
    pendingRenditionFloor: null,
    requestRendition,
    commitPendingRendition,
  };
}
