import type { MediaFit } from '@shared/presets/node';
import type { Crop } from '@shared/presets/style/crop';
import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { memo, useEffect, useEffectEvent, useRef } from 'react';
import { useSurfacePixels } from '@/hooks/outputs/useSurfacePixels';
import { useMediaError } from '@/hooks/playback/useMediaError';
import { unifiedMediaCache } from '@/services/playback/cache/unifiedMediaCache';
import { mediaUrlOf, normalizeMediaPath, pathForLog, schemeOf } from '@/utils/playback/mediaPaths';
import { pictureForScreen } from '@/utils/playback/pictureForScreen';
import { MediaPlaceholder } from './MediaPlaceholders';
import { PlacedImage } from './PlacedImage';

export interface DOMImageElementProps {
  /** An address or a library path. */
  src?: string;
  relPath?: string;
  x?: number;
  y?: number;
  width: number;
  height: number;
  fit?: MediaFit;
  crop?: Crop;
  /** Taken as quarter turns. */
  rotation?: number;
  scaleX?: number;
  scaleY?: number;
  isBackground?: boolean;
  /** A preview explains a failure; an output stays blank. */
  isPreview?: boolean;
  /** Called once, when the picture has loaded or failed or when there is none. */
  onLoadComplete?(): void;
}

/** Keeps a preloaded picture in the cache for as long as it shows. */
function useCachedPicture(path: string): void {
  useEffect(() => {
    if (!unifiedMediaCache.getElement(path)) return;

    void unifiedMediaCache.acquire(path);
    return () => unifiedMediaCache.release(path);
  }, [path]);
}

function Picture({ source, ...props }: DOMImageElementProps & { source: string }) {
  const {
    x = 0,
    y = 0,
    width,
    height,
    fit = 'cover',
    crop,
    rotation,
    scaleX,
    scaleY,
    isBackground = false,
    isPreview = true,
  } = props;
  const path = normalizeMediaPath(source);
  // A background fills its screen, and comes at that size.
  const screen = useSurfacePixels();
  const url =
    isBackground && screen ? pictureForScreen({ source, crop, rotation }, screen) : mediaUrlOf(source);
  const placement = { src: toLoadableUrl(url), box: { x, y, width, height }, fit, crop, rotation };

  const state = useMediaError('image', path, isPreview);
  const hasCompleted = useRef(false);
  useCachedPicture(path);

  function complete(): void {
    if (!hasCompleted.current) props.onLoadComplete?.();
    hasCompleted.current = true;
  }

  function fail(): void {
    const isEmbedded = ['data', 'blob'].includes(schemeOf(url));
    state.report(isEmbedded ? 'CORRUPTED' : 'NOT_FOUND', `Image failed to load: ${pathForLog(path)}`);
    complete();
  }

  if (state.error || state.isAwaited) {
    return (
      <>
        <MediaPlaceholder kind="image" box={placement.box} state={state} isPreview={isPreview} />
        {/* A capture looks for broken pictures, and refuses rather than photograph the placeholder. */}
        {state.error && <img hidden alt="" src={placement.src} />}
      </>
    );
  }
  return (
    <PlacedImage
      {...placement}
      pictureKey={path}
      scaleX={scaleX}
      scaleY={scaleY}
      // Else a picture could come a few frames after the words that were drawn with it.
      decoding={isBackground || !isPreview ? 'sync' : 'auto'}
      onLoad={() => {
        state.noteShown();
        complete();
      }}
      onError={fail}
    />
  );
}

function MissingSource({ x = 0, y = 0, width, height, onLoadComplete }: DOMImageElementProps) {
  const complete = useEffectEvent(() => onLoadComplete?.());
  useEffect(() => {
    complete();
  }, []);

  return <div style={{ position: 'absolute', left: x, top: y, width, height, background: '#1a1a1a' }} />;
}

/** Every picture of an output frame or a design. */
export const DOMImageElement = memo(function DOMImageElement(props: DOMImageElementProps) {
  const source = props.src || props.relPath;
  return source ? <Picture key={source} {...props} source={source} /> : <MissingSource {...props} />;
});
