import { useCallback, useState } from 'react';

const FADE = 'opacity 300ms ease-out';

/** Keeps a picture transparent until it has loaded. One that comes from the cache shows at once. */
export function useImageFadeIn(url: string | null | undefined) {
  const [loadedUrl, setLoadedUrl] = useState<typeof url>();
  const imageLoaded = Boolean(url) && loadedUrl === url;

  const handleImageLoad = useCallback(() => setLoadedUrl(url), [url]);
  const handleImageRef = useCallback(
    (image: HTMLImageElement | null) => {
      if (image?.complete && image.naturalWidth > 0) handleImageLoad();
    },
    [handleImageLoad],
  );

  return {
    imageLoaded,
    handleImageLoad,
    handleImageRef,
    imageStyle: { opacity: imageLoaded ? 1 : 0, transition: FADE },
  };
}
