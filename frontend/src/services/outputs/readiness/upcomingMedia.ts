import { findBackgroundNode } from '@shared/frames/backgroundNode';
import type { OutputRole } from '@shared/frames/outputRole';
import type { PresetNode } from '@shared/presets/node';
import { normalizedCrop } from '@shared/presets/style/crop';
import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { slidesOf } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
import { mediaNodeOf } from '@/services/live/pipeline/mediaSlide';
import { getMemoryBudgets } from '@/services/playback/budget/memoryBudgets';
import { resourceBudgetManager } from '@/services/playback/budget/resourceBudgetManager';
import {
  type BlockingSet,
  createBlockingSet,
  preloadMediaEntry,
  preloadVideoEntry,
  releaseBlockingSet,
} from '@/services/playback/cache/frameMedia';
import { toPreloadEntry } from '@/services/playback/cache/preloadEntry';
import { unifiedMediaCache } from '@/services/playback/cache/unifiedMediaCache';
import { libraryKeyOf, mediaAddressForSurface } from '@/stores/playback/renditions';
import { selectReachedSlide } from '@/stores/timeline/view/liveCard';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { innerRotationOf } from '@/utils/drawing/nodeBoxStyle';
import { disposeMediaElement } from '@/utils/playback/mediaElements';
import { pictureForScreen } from '@/utils/playback/pictureForScreen';
import { mediaCacheKey, type Rendition } from '@/utils/playback/videoSurface';
import { picturePathsOf } from './frameResources';

/** An output window, as far as it decides which copy of a video is loaded, and where. */
export interface PreloadTarget {
  role: OutputRole;
  groupId: string;
  rendition: Rendition;
  ownerDocument: Document;
}

const LOWEST_PRIORITY = 3;
const CROWDED_SHARE_OF_MEMORY = 0.8;

/** This output's copy, the other output's, and the one that a loop seam or a rendition swap may need. */
const VIDEO_PLACES_NEEDED = 3;

/** In the order of the service, through closed groups too. Before any slide of the service was on air, its first. */
function neighbours() {
  const state = useUnifiedStore.getState();
  const { timeline } = state;
  const ids = timeline.timelineOrder.flatMap((id) => timeline.groups.get(id)?.childIds ?? id);
  const next = ids.indexOf(selectReachedSlide(state)?.id ?? '') + 1;

  return {
    previous: slidesOf(ids.slice(Math.max(0, next - 2), Math.max(0, next - 1)), timeline.slides),
    upcoming: slidesOf(ids.slice(next, next + resourceBudgetManager.getPreloadDistance()), timeline.slides),
  };
}

function nodesOf(slide: SlideV3, role: OutputRole): readonly PresetNode[] {
  const mediaNode = mediaNodeOf(slide);
  if (mediaNode) return [mediaNode];

  return (role === 'STREAM' ? slide.mergedData?.streamNodes : slide.mergedData?.nodes) ?? [];
}

const backgroundVideoOf = (nodes?: readonly PresetNode[]) =>
  libraryKeyOf(findBackgroundNode(nodes)?.videoSrc);
const priorityAt = (position: number) => Math.min(position + 1, LOWEST_PRIORITY);

function isMemoryCrowded(): boolean {
  return (
    unifiedMediaCache.getMemoryStats().totalEstimatedMB >
    CROWDED_SHARE_OF_MEMORY * getMemoryBudgets().mediaMaxMB
  );
}

function hasRoomForVideo(): boolean {
  const { activeVideos } = resourceBudgetManager.getUsage();
  return resourceBudgetManager.getBudget().maxActiveVideos - activeVideos >= VIDEO_PLACES_NEEDED;
}

function preloadPictures(designs: (readonly PresetNode[])[], set: BlockingSet): void {
  for (const [position, nodes] of designs.slice(0, isMemoryCrowded() ? 1 : undefined).entries()) {
    const background = findBackgroundNode(nodes);

    for (const node of nodes) {
      const [relPath] = node === background ? [] : picturePathsOf([node]);
      const entry = relPath && toPreloadEntry({ type: 'IMAGE', relPath }, null, priorityAt(position));
      if (entry) preloadMediaEntry(entry, set);
    }
  }
}

/** Decoded in the window that will show them: a large photo takes longer than a slide may take to change. */
function readyBackgrounds(slides: readonly SlideV3[], { role, ownerDocument }: PreloadTarget): () => void {
  const { innerWidth = 0, innerHeight = 0, devicePixelRatio = 1 } = ownerDocument.defaultView ?? {};
  const screen = { width: innerWidth * devicePixelRatio, height: innerHeight * devicePixelRatio };

  const pictures = slides.flatMap((slide) => {
    const background = findBackgroundNode(nodesOf(slide, role));
    const source = background && picturePathsOf([background])[0];
    if (!source) return [];

    const picture = ownerDocument.createElement('img');
    const shown = { source, crop: normalizedCrop(background), rotation: innerRotationOf(background) };
    picture.src = toLoadableUrl(pictureForScreen(shown, screen));
    // What fails here is reported by its own box when its slide comes.
    picture.decode().catch(() => {});
    return picture;
  });

  return () => {
    for (const picture of pictures) disposeMediaElement(picture);
  };
}

/** Only the nearest: a loaded video holds a decoder, of which a computer has few. */
function preloadNextVideo(designs: (readonly PresetNode[])[], target: PreloadTarget, set: BlockingSet): void {
  const { role, groupId, rendition } = target;
  const { frames, staged } = useUnifiedStore.getState().outputs;
  const onAir = backgroundVideoOf((staged[role] ?? frames[role])?.nodes);

  const sources = designs.map(backgroundVideoOf);
  const position = sources.findIndex((source) => source !== null && source !== onAir);
  const source = sources[position];
  if (!source) return;

  const relPath = mediaAddressForSurface(source, { kind: 'output', rendition });
  const key = mediaCacheKey(relPath, groupId);
  const entry = toPreloadEntry({ type: 'VIDEO', relPath }, null, priorityAt(position));

  if (entry && (unifiedMediaCache.getStatus(key) !== 'none' || hasRoomForVideo())) {
    preloadVideoEntry(entry, key, set);
  }
}

/** Loads the media of the slides that come next on an output. Answers the way to let them go. */
export function preloadUpcomingMedia(target: PreloadTarget): () => void {
  const { previous, upcoming } = neighbours();
  const designs = upcoming.map((slide) => nodesOf(slide, target.role));
  const set = createBlockingSet(target.ownerDocument);

  preloadPictures(designs, set);
  const releaseBackgrounds = readyBackgrounds([...upcoming.slice(0, 2), ...previous], target);
  preloadNextVideo(designs, target, set);

  // What is refused or fails here is loaded, or reported, by its own box when its slide comes.
  void Promise.allSettled(set.blockingPromises);
  return () => {
    releaseBlockingSet(set);
    releaseBackgrounds();
  };
}
