/*
 * Plays a video in a placed box, with an element that a hook attaches to a container instead of
 * one that React renders. An outer layer chooses the key, a middle layer shows either a
 * placeholder or the box, and the inner box attaches, places and controls the element. When the
 * element fails, the box hands its place and the error upwards and gives way to the placeholder.
 * The next box mounts afresh, looks the file up again and goes on from that place.
 */
import { normalizeRotation } from '@shared/media/rotation';
import type { Box, MediaFit } from '@shared/presets/node';
import type { Crop } from '@shared/presets/style/crop';
import { memo, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import { type MediaErrorState, useMediaError } from '@/hooks/playback/useMediaError';
import { useMediaPlacement } from '@/hooks/playback/useMediaPlacement';
import { useVideoAttachment } from '@/hooks/playback/useVideoAttachment';
import { useVideoPlayback } from '@/hooks/playback/useVideoPlayback';
import { classifyVideoError, isSpeakerFailure } from '@/services/playback/errors/videoErrorUtils';
import { leaveFailedSpeaker } from '@/services/playback/soundRouting';
import { presentFileOf } from '@/stores/playback/renditions';
import { listenTo } from '@/utils/playback/listenTo';
import { mediaFitStyle } from '@/utils/playback/mediaLayout';
import { mediaUrlOf, normalizeMediaPath } from '@/utils/playback/mediaPaths';
import { mediaCacheKey } from '@/utils/playback/videoSurface';
import { MediaPlaceholder } from './MediaPlaceholders';

export interface DOMVideoElementProps {
  /** A library path or an address. */
  relPath: string;
  x?: number;
  y?: number;
  width: number;
  height: number;
  fit?: MediaFit;
  crop?: Crop;
  /** Taken as quarter turns. */
  rotation?: number;
  loop?: boolean;
  muted?: boolean;
  autoPlay?: boolean;
  isBackground?: boolean;
  /** Goes on where the copy is that the last slide showed on this surface. */
  continues?: boolean;
  /** Keeps the video away from the transport controls. */
  skipRegistration?: boolean;
  groupId?: string | null;
  captureMode?: boolean;
  /** A preview explains a failure; an output stays blank. */
  isPreview?: boolean;
  onVideoElementReady?(element: HTMLVideoElement, relPath: string): void;
  onVideoElementDestroyed?(element: HTMLVideoElement, relPath: string): void;
}

/**
 * Copied as plain values, since the place has to outlive the element that it was read from.
 */
type Place = Pick<HTMLVideoElement, 'currentTime' | 'paused'>;

interface VideoBoxProps extends DOMVideoElementProps {
  box: Box;
  /** Where an element that failed had come to. The next one goes on there. */
  failedAt: Place | null;
  onShown(): void;
  /**
   * The arguments after the place take their types from report itself, so they can be passed on to
   * it unchanged.
   */
  onError(place: Place, ...report: Parameters<MediaErrorState['report']>): void;
}

/**
 * Gives null while no video is attached. Before its metadata has loaded, an attached video
 * measures 0 by 0.
 */
function naturalSizeIn(container: HTMLElement) {
  const video = container.querySelector('video');
  return video && { width: video.videoWidth, height: video.videoHeight };
}

function VideoBox(props: VideoBoxProps) {
  const {
    box,
    rotation,
    fit = 'cover',
    groupId = null,
    loop = false,
    muted = true,
    autoPlay = true,
    failedAt,
  } = props;
  const { isBackground = false, continues = false, skipRegistration = false, captureMode = false } = props;

  // Looked up for every load, since a video may fail because it was converted while it played.
  const [relPath] = useState(() => presentFileOf(props.relPath));
  // Names the file found at mount, which can differ from the path in the outer key. For a video
  // converted from original.mov to original.mp4 the outer key still holds the .mov path, while a
  // box mounted afterwards uses the .mp4 one.
  const cacheKey = mediaCacheKey(relPath, groupId);

  const { ref, style } = useMediaPlacement<HTMLDivElement>({
    box,
    fit,
    rotation,
    resetKey: cacheKey,
    readNaturalSize: naturalSizeIn,
    transformPrefix: 'translateZ(0)',
  });
  const video = useVideoAttachment(ref, {
    relPath,
    cacheKey,
    groupId,
    isBackground,
    continues,
    startTime: failedAt?.currentTime,
    captureMode,
    onAttached: props.onVideoElementReady,
    onDetached: props.onVideoElementDestroyed,
  });
  // Without an earlier failure, autoPlay decides alone. After one, a video that was paused midway
  // stays paused in its next element.
  useVideoPlayback(video, {
    cacheKey,
    loopsByDefault: loop,
    muted,
    autoPlay: autoPlay && !failedAt?.paused,
    isBackground,
    continues,
    skipRegistration,
  });

  // The crop counts only when the rotation comes to 0. For a turned video it is left out both of
  // the style and of the capture data.
  const crop = normalizeRotation(rotation) === 0 ? props.crop : undefined;
  // React does not own this element, so its styles are set by hand, and in a layout effect so that
  // they are in place before the browser paints.
  useLayoutEffect(() => {
    if (!video) return;

    Object.assign(video.style, mediaFitStyle({ fit: style.objectFit, crop }));
    // The element can move on to another box, so an old crop has to be deleted and not just left
    // unset.
    if (crop) video.dataset.captureCrop = `${crop.x} ${crop.y} ${crop.width} ${crop.height}`;
    else delete video.dataset.captureCrop;
  }, [video, style.objectFit, crop]);

  const noteShown = useEffectEvent(() => props.onShown());
  const reportFailure = useEffectEvent(async (element: HTMLVideoElement) => {
    // Read before the await, as the element may change while its error is classified. Paused at 7
    // seconds is kept as paused, while paused at 0 is passed on as not paused.
    const { error, currentTime, paused } = element;
    if (isSpeakerFailure(error)) leaveFailedSpeaker();
    props.onError(
      // One that never began was to wait, and not to stay paused.
      { currentTime, paused: paused && currentTime > 0 },
      await classifyVideoError(error, mediaUrlOf(relPath)),
      `Video failed to load: ${error?.message || 'Unknown'}`,
    );
  });
  // An element may have failed before this box received it, and its error event would not come
  // again. That is why the error is checked before listening. The function from listenTo is the
  // effect's cleanup.
  useEffect(() => {
    if (video?.error) void reportFailure(video);
    else if (video) return listenTo(video, { error: () => reportFailure(video), playing: () => noteShown() });
  }, [video]);

  return <div ref={ref} style={{ ...style, overflow: 'hidden', borderRadius: 'inherit' }} />;
}

function VideoOrPlaceholder(props: DOMVideoElementProps) {
  const { relPath, x = 0, y = 0, width, height, isPreview = true } = props;
  const box = { x, y, width, height };
  const state = useMediaError('video', normalizeMediaPath(relPath), isPreview);
  // Kept here because VideoBox is unmounted while the placeholder shows, and would lose it.
  const [failedAt, setFailedAt] = useState<Place | null>(null);

  if (state.error || state.isAwaited)
    return <MediaPlaceholder kind="video" box={box} state={state} isPreview={isPreview} />;

  return (
    <VideoBox
      {...props}
      box={box}
      failedAt={failedAt}
      onShown={state.noteShown}
      onError={(place, ...report) => {
        setFailedAt(place);
        state.report(...report);
      }}
    />
  );
}

/** Every video that the page shows. The same path and group keep the same element playing. */
export const DOMVideoElement = memo(function DOMVideoElement(props: DOMVideoElementProps) {
  // An empty path renders nothing. A change of path or group changes the key, so the new video
  // starts without the failed place of the old one.
  return props.relPath ? (
    <VideoOrPlaceholder key={mediaCacheKey(props.relPath, props.groupId)} {...props} />
  ) : null;
});
