import type { Box, MediaFit } from '@shared/presets/node';
import type { Crop } from '@shared/presets/style/crop';
import type { ComponentProps } from 'react';
import { useMediaPlacement } from '@/hooks/playback/useMediaPlacement';

interface PlacedImageProps
  extends Pick<ComponentProps<'img'>, 'alt' | 'decoding' | 'hidden' | 'onLoad' | 'onError'> {
  /** A loadable address. */
  src: string;
  /** What stays the same while one picture comes from addresses of several sizes. */
  pictureKey?: string;
  box: Box;
  fit: MediaFit;
  rotation?: number;
  crop?: Crop;
  scaleX?: number;
  scaleY?: number;
}

const naturalSizeOf = (image: HTMLImageElement) => ({
  width: image.naturalWidth,
  height: image.naturalHeight,
});

/** An image element that is fitted, cropped or turned in its box. */
export function PlacedImage({
  box,
  fit,
  rotation,
  crop,
  scaleX,
  scaleY,
  alt = '',
  pictureKey,
  ...attributes
}: PlacedImageProps) {
  const { ref, style } = useMediaPlacement<HTMLImageElement>({
    box,
    fit,
    rotation,
    crop,
    scaleX,
    scaleY,
    resetKey: pictureKey ?? attributes.src,
    readNaturalSize: naturalSizeOf,
  });

  return (
    <img ref={ref} alt={alt} draggable={false} style={{ ...style, pointerEvents: 'none' }} {...attributes} />
  );
}
