/*
 * Remembers the url that has loaded rather than a yes or no, so a new `url` counts as not loaded
 * in the very render that brings it. Both the load event and the ref end in `handleImageLoad`.
 */
import { useCallback, useState } from 'react';

export interface FadeOptions {
  /** Milliseconds. */
  fadeDuration?: number;
  fadeEasing?: string;
  initialOpacity?: number;
  finalOpacity?: number;
}

/** Keeps a picture transparent until it has loaded. One that comes from the cache shows at once. */
export function useImageFadeIn(
  url: string | null | undefined,
  { fadeDuration = 300, fadeEasing = 'ease-out', initialOpacity = 0, finalOpacity = 1 }: FadeOptions = {},
) {
  const [loadedUrl, setLoadedUrl] = useState<typeof url>();
  // Without the first check, a missing url would equal the initial undefined and count as loaded.
  const imageLoaded = Boolean(url) && loadedUrl === url;

  const handleImageLoad = useCallback(() => setLoadedUrl(url), [url]);
  const handleImageRef = useCallback(
    (image: HTMLImageElement | null) => {
      // A cached picture may be complete before a load handler hears of it. A broken one is
      // complete too, but has no width.
      if (image?.complete && image.naturalWidth > 0) handleImageLoad();
    },
    [handleImageLoad],
  );

  return {
    imageLoaded,
    handleImageLoad,
    handleImageRef,
    imageStyle: {
      opacity: imageLoaded ? finalOpacity : initialOpacity,
      transition: `opacity ${fadeDuration}ms ${fadeEasing}`,
    },
    reset: () => setLoadedUrl(undefined),
  };
}
