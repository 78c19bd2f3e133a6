/*
 * Keeps the frame of the former look as an outgoing layer while the new look loads, then marks it
 * as fading and drops it 300 ms later. A change of look is caught during render and raises liveId;
 * the effect that hangs on liveId does the waiting, and its cleanup calls off the wait for the
 * look before.
 */
import { sleep } from '@shared/utils/sleep';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { warmBackgroundPicture } from '@/services/sundayPosts/backgrounds/postBackgrounds';
import { waitForImages } from '@/services/thumbnails/capture/captureReadiness';
import { prefersReducedMotion } from '@/utils/platform';

const WAITING_SHOWS_AFTER_MS = 600;
const READY_LIMIT_MS = 30_000;
export const LAYER_FADE_MS = 300;

interface Layers<Frame> {
  look: string;
  liveId: number;
  /** What is still seen while the new picture is loading. */
  outgoing: { frame: Frame; isFading: boolean } | null;
}

/** Fades from one look of the picture to the next, once the next has loaded. */
export function usePictureLayers<Frame>(
  { look, frame, backgroundSrc }: { look: string; frame: Frame; backgroundSrc: string | undefined },
  liveRef: RefObject<HTMLElement | null>,
) {
  const shown = useRef(frame);
  const [layers, setLayers] = useState<Layers<Frame>>({ look, liveId: 0, outgoing: null });
  const [isWaiting, setWaiting] = useState(false);
  const isFirst = layers.liveId === 0;

  // Set during render, so React renders again before it commits and the new look never appears
  // without the old one over its loading.
  if (look !== layers.look) {
    const { outgoing, liveId } = layers;
    // Going from A to B to C before B has loaded keeps A, since B was not seen yet. Once A is
    // fading, B is what goes out.
    const isStillUnseen = outgoing !== null && !outgoing.isFading;
    setLayers({
      look,
      liveId: liveId + 1,
      outgoing: isStillUnseen ? outgoing : { frame: shown.current, isFading: false },
    });
  }

  useEffect(() => {
    // Written after the commit, so a render that changes the look still finds the old frame here.
    shown.current = frame;
  }, [frame]);

  useEffect(() => {
    if (isFirst) return;
    const life = new AbortController();
    const waitingTimer = window.setTimeout(() => setWaiting(true), WAITING_SHOWS_AFTER_MS);

    async function turn() {
      // Both waits share one limit: a background that takes 20 s leaves the images 10 s.
      const deadline = Date.now() + READY_LIMIT_MS;
      // A picture that cannot be had is shown missing, not waited for.
      if (backgroundSrc) await warmBackgroundPicture(backgroundSrc, READY_LIMIT_MS).catch(() => undefined);
      if (!life.signal.aborted && liveRef.current)
        await waitForImages(liveRef.current, Math.max(0, deadline - Date.now())).catch(() => undefined);
      if (life.signal.aborted) return;

      window.clearTimeout(waitingTimer);
      setWaiting(false);
      if (!prefersReducedMotion()) {
        setLayers((current) => ({
          ...current,
          outgoing: current.outgoing && { ...current.outgoing, isFading: true },
        }));
        await sleep(LAYER_FADE_MS);
      }
      if (!life.signal.aborted) setLayers((current) => ({ ...current, outgoing: null }));
    }

    void turn();
    return () => {
      life.abort();
      window.clearTimeout(waitingTimer);
    };
  }, [layers.liveId]);

  return { liveId: layers.liveId, outgoing: layers.outgoing, isWaiting };
}
