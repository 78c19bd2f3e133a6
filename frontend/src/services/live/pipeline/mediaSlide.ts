/*
 * Prepares media slides for the screens: one function replaces an unusable path with the
 * library's, the other builds the node that shows the file. The path has to be mended first, since
 * the node takes its source and display settings from it.
 */
import { MEDIA_SLIDE_NODE_ID } from '@shared/frames/backgroundNode';
import { isVideoSlide, type LiveSlide } from '@shared/frames/liveSlide';
import type { PresetNode } from '@shared/presets/node';
import { DEFAULT_ASPECT_BEHAVIOR } from '@/stores/media/mediaItems';
import { videoSlideLoops } from '@/stores/playback/liveVideoLoops';
import { mediaDisplaySettingsOf } from '@/stores/playback/renditions';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('Presenter');

const isDataUrl = (path: string | undefined) => path?.startsWith('data:') ?? false;

/** Old timelines can hold a thumbnail's data in place of the path. Throws when the library cannot mend it. */
export function withUsableMediaPath(slide: LiveSlide): LiveSlide {
  // Other kinds and media with an ordinary path, or with none, come back as the same object.
  if (slide.kind !== 'media' || !isDataUrl(slide.relPath)) return slide;

  // `convertToLiveSlide` stores the id as `originalMediaId`; a slide without that falls back to
  // its own `mediaId`.
  const mediaId = slide.originalMediaId ?? slide.mediaId;
  const relPath = useUnifiedStore.getState().media.items.find(({ id }) => id === mediaId)?.relPath;
  // The library's entry may be missing or hold a data URL itself, and neither can mend the slide.
  if (!relPath || isDataUrl(relPath)) {
    throw new Error('Cannot present media slide: relPath is corrupted and recovery failed');
  }

  logger.info('Recovered relPath from mediaStore before engine send:', { relPath });
  return { ...slide, relPath };
}

/** The picture or video of a media slide, over the whole canvas. */
export function mediaNodeOf(slide: LiveSlide): PresetNode | null {
  const { kind, relPath } = slide;
  if (kind !== 'media' || !relPath) return null;

  // The settings belong to the file's path, so slides that show the same file share them. Only
  // `fit` has a default here; `rotation` may stay undefined.
  const { fit = DEFAULT_ASPECT_BEHAVIOR, rotation } = mediaDisplaySettingsOf(relPath);
  const node = {
    id: MEDIA_SLIDE_NODE_ID,
    x: 0,
    y: 0,
    width: 1,
    height: 1,
    fit,
    rotation,
    visible: true,
    zIndex: 1,
  };

  // A video names its file `videoSrc` and also says whether it loops, while an image uses `src`.
  return isVideoSlide(slide)
    ? { ...node, type: 'video', videoSrc: relPath, autoLoop: videoSlideLoops(slide) }
    : { ...node, type: 'image', src: relPath };
}
