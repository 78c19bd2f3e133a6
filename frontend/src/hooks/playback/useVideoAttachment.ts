import { type RefObject, useEffectEvent, useLayoutEffect, useState } from 'react';
import { unifiedMediaCache } from '@/services/playback/cache/unifiedMediaCache';
import { joinRunningCopy } from '@/services/playback/joinRunningCopy';
import { isTransparentVideo } from '@/stores/playback/renditions';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { disposeMediaElement } from '@/utils/playback/mediaElements';
import { loadableMediaUrl } from '@/utils/playback/mediaPaths';
import { isMultiviewGroup } from '@/utils/playback/videoSurface';

interface AttachmentOptions {
  relPath: string;
  cacheKey: string;
  groupId: string | null;
  isBackground: boolean;
  /** Goes on where the copy is that the last slide showed on this surface. */
  continues: boolean;
  captureMode: boolean;
  startTime: number | undefined;
  onAttached?(element: HTMLVideoElement, relPath: string): void;
  onDetached?(element: HTMLVideoElement, relPath: string): void;
}

/** An element of the box's own, for a video that the cache does not have ready. */
function loadFallbackVideo(container: HTMLElement, { relPath, captureMode }: AttachmentOptions) {
  const video = container.ownerDocument.createElement('video');
  Object.assign(video, { muted: true, playsInline: true, preload: 'auto' });

  if (captureMode) video.crossOrigin = 'anonymous';
  video.src = loadableMediaUrl(relPath);

  return { video, giveBack: () => disposeMediaElement(video) };
}

/** Not before the first frame, or the backing would hide the poster beneath. */
function backWithBlack(video: HTMLVideoElement): void {
  const back = () => video.style.setProperty('background', '#000');

  if (video.videoWidth > 0) back();
  else video.addEventListener('loadeddata', back, { once: true });
}

/** Moves the cache's loaded element into the container, so that showing a video does not load it again. */
export function useVideoAttachment(
  containerRef: RefObject<HTMLElement | null>,
  options: AttachmentOptions,
): HTMLVideoElement | null {
  const [attached, setAttached] = useState<HTMLVideoElement | null>(null);

  const detach = useEffectEvent((video: HTMLVideoElement) => {
    if (options.isBackground && !video.paused) unifiedMediaCache.saveVideoState(options.cacheKey, video);
    options.onDetached?.(video, options.relPath);
    video.remove();
  });

  const attach = useEffectEvent((container: HTMLElement) => {
    const { relPath, cacheKey, groupId, isBackground } = options;
    const loan = unifiedMediaCache.borrowVideo(cacheKey) ?? loadFallbackVideo(container, options);
    const { video } = loan;

    if (isBackground && groupId && !isMultiviewGroup(groupId)) unifiedMediaCache.persist(cacheKey, groupId);

    const savedTime = isBackground && unifiedMediaCache.getSavedVideoState(cacheKey)?.currentTime;
    const startTime = options.startTime || savedTime || 0;
    unifiedMediaCache.clearSavedVideoState(cacheKey);
    if (video.currentTime !== startTime) video.currentTime = startTime;
    const shownBefore = useVideoControlStore.getState().registeredVideos.get(cacheKey);
    if (options.continues && shownBefore) joinRunningCopy(video, shownBefore.element);

    // A cached element may have been shown before, and must start like the copies on the other screens.
    Object.assign(video, { volume: 1, playbackRate: 1 });
    delete video.dataset.preloading;
    video.style.cssText = '';
    if (!options.captureMode && !isTransparentVideo(relPath)) backWithBlack(video);
    container.append(video);
    options.onAttached?.(video, relPath);
    return loan;
  });

  useLayoutEffect(() => {
    if (!containerRef.current) return;

    const { video, giveBack } = attach(containerRef.current);
    setAttached(video);

    return () => {
      detach(video);
      giveBack();
    };
  }, [containerRef]);

  return attached;
}
