import { designVideoLoops } from '@shared/media/videoLoops';
import type { PresetNode } from '@shared/presets/node';
import { type Ref, useCallback, useEffect, useEffectEvent, useImperativeHandle, useRef } from 'react';
import { mediaAddressForSurface } from '@/stores/playback/renditions';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { mediaFitStyle } from '@/utils/playback/mediaLayout';
import { loadableMediaUrl } from '@/utils/playback/mediaPaths';

const SAME_TIME_SECONDS = 0.000001;

const log = createRendererLogger('EditorContentLayer');

interface VideoControl {
  seek(seconds: number): void;
}

/** How a host drives the videos of a design. Without any of it they play. */
export interface VideoPlayback {
  /** In seconds. By itself it shows a still frame. */
  seekTime?: number;
  isPlaying?: boolean;
  controlRef?: Ref<VideoControl>;
  /** Told the media time of every frame that is shown. */
  onTimeUpdate?(seconds: number): void;
  /** A playing video has its first frame, or a seek has arrived. */
  onReady?(): void;
  onEnded?(): void;
}

/** Why a video stands still for now. */
export type VideoHold = 'crop' | 'adjust';

interface LayerVideoProps extends VideoPlayback {
  node: PresetNode;
  heldFor?: VideoHold;
  preload?: 'auto' | 'metadata';
}

export function LayerVideo(props: LayerVideoProps) {
  const { node, seekTime, isPlaying = seekTime === undefined, heldFor, onTimeUpdate, onReady } = props;
  const videoRef = useRef<HTMLVideoElement>(null);
  const requestedTime = useRef<number>(undefined);
  const lastHold = useRef<VideoHold>(undefined);
  const source = node.videoSrc ?? node.src;
  // As on the screens: the design may name a master that converting has renamed since, also while it is open.
  const address = useUnifiedStore(() => source && mediaAddressForSurface(source, { kind: 'output' }));
  const src = address ? loadableMediaUrl(address) : undefined;

  /** Before the metadata is there nothing can be sought, so this runs again when it comes. */
  const goToRequestedTime = useCallback(() => {
    const [video, time] = [videoRef.current, requestedTime.current];
    if (!video?.readyState || time === undefined) return;

    if (Math.abs(video.currentTime - time) > SAME_TIME_SECONDS) video.currentTime = time;
    else onReady?.();
  }, [onReady]);

  function seek(seconds: number) {
    if (seconds === requestedTime.current) return;

    requestedTime.current = seconds;
    goToRequestedTime();
  }

  const followSeekTime = useEffectEvent(seek);
  useImperativeHandle(props.controlRef, () => ({ seek }));

  useEffect(() => {
    if (seekTime !== undefined) followSeekTime(seekTime);
  }, [seekTime]);

  useEffect(() => {
    const resumesFrom = lastHold.current;
    lastHold.current = heldFor;

    if (heldFor || !isPlaying || !src) {
      videoRef.current?.pause();
      return;
    }

    // A video that cannot play shows its poster.
    videoRef.current?.play().catch((error) => {
      if (resumesFrom) log.warn(`Video did not resume after ${resumesFrom}`, { nodeId: node.id, error });
    });
  }, [heldFor, isPlaying, src, node.id]);

  useEffect(() => {
    const video = videoRef.current;
    if (!video || !onTimeUpdate) return;

    let request = video.requestVideoFrameCallback(function onFrame(_now, { mediaTime }) {
      onTimeUpdate(mediaTime);
      request = video.requestVideoFrameCallback(onFrame);
    });
    return () => video.cancelVideoFrameCallback(request);
  }, [onTimeUpdate]);

  return (
    <video
      ref={videoRef}
      data-node-media
      src={src}
      poster={node.poster ? loadableMediaUrl(node.poster) : undefined}
      loop={designVideoLoops(node)}
      muted
      playsInline
      preload={props.preload ?? 'auto'}
      style={mediaFitStyle(node)}
      onLoadedMetadata={goToRequestedTime}
      onLoadedData={isPlaying ? onReady : undefined}
      onSeeked={() => requestedTime.current !== undefined && onReady?.()}
      onEnded={props.onEnded}
    />
  );
}
