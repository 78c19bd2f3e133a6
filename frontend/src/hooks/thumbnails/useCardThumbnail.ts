/*
 * Decides when a card may load its picture and passes the address on to the retry hook. Media
 * cards hold the address back until they come near the screen or a timer runs out; others load at
 * once. The retry hook gets a way to retake the picture only when the preset's document was given.
 */
import type { PresetDocument } from '@shared/presets/document';
import { presetIdOfThumbnailUrl } from '@shared/thumbnails/addresses';
import { useEffect, useRef, useState } from 'react';
import { captureAndPersistThumbnail } from '@/services/thumbnails/presetPictures';
import { createRendererLogger } from '@/utils/logger';
import { useThumbnailRetry } from './useThumbnailRetry';

const NEAR_THE_SCREEN = { threshold: 0.01, rootMargin: '200px' };
/** A card that is never reported as visible loads all the same. */
const LONGEST_WAIT_MS = 2000;

const log = createRendererLogger('CardThumbnail');

/**
 * If the observer cannot be set up, the card counts as near, so its picture loads at once.
 */
function watchUntilNear(card: Element, onNear: () => void): IntersectionObserver | undefined {
  try {
    const observer = new IntersectionObserver((entries) => {
      if (entries.some((entry) => entry.isIntersecting)) onNear();
    }, NEAR_THE_SCREEN);
    observer.observe(card);
    return observer;
  } catch (error) {
    log.error('IntersectionObserver setup failed; falling back to visible', error);
    onNear();
    return undefined;
  }
}

function useLazyLoad(isLazy: boolean) {
  const cardRef = useRef<HTMLDivElement>(null);
  const [hasBeenSeen, setHasBeenSeen] = useState(false);
  // Once seen, a card stays loaded, as nothing sets the flag back.
  const shouldLoad = !isLazy || hasBeenSeen;

  useEffect(() => {
    if (shouldLoad) return;

    const markSeen = () => setHasBeenSeen(true);
    const timer = setTimeout(markSeen, LONGEST_WAIT_MS);
    const observer = cardRef.current ? watchUntilNear(cardRef.current, markSeen) : undefined;

    // Also runs when shouldLoad turns true, so whichever of timer and observer comes first ends
    // the other.
    return () => {
      clearTimeout(timer);
      observer?.disconnect();
    };
  }, [shouldLoad]);

  return { cardRef, shouldLoad };
}

/** When a card's picture loads, and what is done if it fails. Only media cards wait until they come near. */
export function useCardThumbnail(
  item: { kind: string; thumbnail?: string | null },
  lazyLoad = true,
  presetData?: PresetDocument,
) {
  const thumbnailLoading = useLazyLoad(lazyLoad && item.kind === 'media');
  // A card that is still waiting and one without a picture both give undefined, so the retry hook
  // has no address to load.
  const url = (thumbnailLoading.shouldLoad && item.thumbnail) || undefined;
  const thumbnailRetry = useThumbnailRetry(presetIdOfThumbnailUrl(url), url, {
    regenerate:
      presetData && ((presetId) => captureAndPersistThumbnail(presetId, presetData, { force: true })),
  });

  return { thumbnailLoading, thumbnailRetry };
}
