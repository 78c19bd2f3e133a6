import type { PresetDocument } from '@shared/presets/document';
import { useEffect, useRef, useState } from 'react';
import { useThumbnailRetry } from './useThumbnailRetry';

const NEAR_THE_SCREEN = { threshold: 0.01, rootMargin: '200px' };
/** A card that is never reported as visible loads all the same. */
const LONGEST_WAIT_MS = 2000;

function useLazyLoad(isLazy: boolean) {
  const cardRef = useRef<HTMLDivElement>(null);
  const [hasBeenSeen, setHasBeenSeen] = useState(false);
  const shouldLoad = !isLazy || hasBeenSeen;

  useEffect(() => {
    if (shouldLoad) return;

    const timer = setTimeout(() => setHasBeenSeen(true), LONGEST_WAIT_MS);
    const observer = new IntersectionObserver((entries) => {
      if (entries.some((entry) => entry.isIntersecting)) setHasBeenSeen(true);
    }, NEAR_THE_SCREEN);
    if (cardRef.current) observer.observe(cardRef.current);

    return () => {
      clearTimeout(timer);
      observer.disconnect();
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
  const url = (thumbnailLoading.shouldLoad && item.thumbnail) || undefined;

  return { thumbnailLoading, thumbnailRetry: useThumbnailRetry(url, presetData) };
}
