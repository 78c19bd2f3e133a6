/*
 * Shows the picture or video of the live slide in one box of the stage display. The URL in the
 * content is turned into a local address; while that file is still awaited there is no address and
 * the box stays empty, or says "No media" when status text is on. A photo is asked for at about
 * the size it covers on the output surface. A video gets its own muted element, keyed by its
 * source so that another file starts with a fresh element, and an effect steers its position and
 * play state from the props.
 */
import { turnedSize } from '@shared/media/rotation';
import { PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { type CSSProperties, useEffect, useRef } from 'react';
import { useIsAwaited, useMediaSyncStatus } from '@/hooks/media/useMediaSyncStatus';
import { useSurfacePixels } from '@/hooks/outputs/useSurfacePixels';
import { mediaAddressForSurface, mediaDisplaySettingsOf } from '@/stores/playback/renditions';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { loadableMediaUrl } from '@/utils/playback/mediaPaths';
import { pictureForScreen } from '@/utils/playback/pictureForScreen';
import type { MediaContent } from '@/utils/stage/confidenceContent';
import { type ConfidenceNode, placeNode, STAGE_PALETTE } from '@/utils/stage/confidenceNode';

/**
 * Smaller differences are left alone, since each seek interrupts playback. A copy at 12.3 s is
 * left when the live video reports 12.6 s, but jumps when it reports 13.0 s.
 */
const MAX_DRIFT_SECONDS = 0.5;
const WHOLE_PICTURE = 'max-w-none shrink-0 object-contain';

const logger = createRendererLogger('ConfidenceMedia');

interface ConfidenceMediaPreviewProps {
  node: ConfidenceNode;
  media: MediaContent | undefined;
  showStatusText: boolean;
}

export function ConfidenceMediaPreview({ node, media, showStatusText }: ConfidenceMediaPreviewProps) {
  const {
    showBorder = true,
    borderColor = STAGE_PALETTE.dividerLine,
    borderRadius = 8,
  } = node.previewConfig ?? {};

  const isAwaited = useIsAwaited(useMediaSyncStatus(media?.url ?? ''));
  // The slide may name a master that converting has renamed since, and the proxy is enough for this box.
  const address = useUnifiedStore(() => !isAwaited && media?.url && mediaAddressForSurface(media.url));
  const src = address && loadableMediaUrl(address);

  // The selector takes no state argument, yet subscribing matters: the lookup runs again after
  // each store change, so a new rotation reaches the stage.
  const rotation = useUnifiedStore(() => mediaDisplaySettingsOf(media?.url).rotation ?? 0);
  const box = placeNode(node);
  // CSS rotate turns an element after layout and leaves its layout size alone, so the element is
  // sized for the rotation, not simply with the box's own width and height.
  const { width, height } = turnedSize(box, rotation);
  const screen = useSurfacePixels() ?? PROJECTOR_CANVAS_SIZE;
  // Node sizes are fractions of the surface: a node of width 0.5 on a surface 1920 pixels wide
  // gives 960.
  const pixels = { width: node.width * screen.width, height: node.height * screen.height };
  const placement = { width, height, rotate: `${rotation}deg` };

  return (
    <div
      className="flex items-center justify-center overflow-hidden bg-screen/50"
      style={{
        ...box,
        borderRadius,
        border: showBorder ? `2px solid ${borderColor}` : undefined,
      }}
    >
      {src && media?.type === 'video' && (
        <ConfidenceVideo
          key={src}
          src={src}
          currentTime={media.positionSeconds}
          isPlaying={media.isPlaying}
          style={placement}
        />
      )}
      {address && media?.type === 'image' && (
        <img
          src={toLoadableUrl(pictureForScreen({ source: address, rotation }, pixels))}
          alt="Live preview"
          className={WHOLE_PICTURE}
          style={placement}
        />
      )}
      {!src && showStatusText && (
        <span style={{ color: STAGE_PALETTE.mutedText, fontSize: 24 }}>No media</span>
      )}
    </div>
  );
}

interface ConfidenceVideoProps {
  src: string;
  currentTime: number;
  isPlaying: boolean;
  style: CSSProperties;
}

/** A silent copy that keeps in step with the live video. */
function ConfidenceVideo({ src, currentTime, isPlaying, style }: ConfidenceVideoProps) {
  const ref = useRef<HTMLVideoElement>(null);

  useEffect(() => {
    const video = ref.current;
    if (!video) return;

    if (Math.abs(video.currentTime - currentTime) > MAX_DRIFT_SECONDS) video.currentTime = currentTime;

    if (!isPlaying) {
      video.pause();
    } else if (video.paused) {
      // A pause or a new load before playback starts rejects the promise with AbortError. That is
      // ordinary here, so it is only logged at debug level, while other failures warn, throttled
      // under one key.
      video.play().catch((error: DOMException) => {
        if (error.name === 'AbortError') logger.debug('Confidence video play() superseded before start');
        else logger.throttle('play', 10_000, 'warn', 'Confidence video play() failed', error);
      });
    }
  }, [currentTime, isPlaying]);

  return <video ref={ref} src={src} muted playsInline className={WHOLE_PICTURE} style={style} />;
}
