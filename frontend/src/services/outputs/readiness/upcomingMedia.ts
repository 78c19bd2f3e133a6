import { findBackgroundNode } from '@shared/frames/backgroundNode';
import type { OutputRole } from '@shared/frames/outputRole';
import { PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { slidesOf } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
import { mediaNodeOf } from '@/services/live/pipeline/mediaSlide';
import { computeMediaMemoryBudget, getDeviceMemoryProfile } from '@/services/playback/budget/memoryBudgets';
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
import { decodedPictures } from '@/services/playback/decoding/DecodedPictures';
import { libraryKeyOf, mediaAddressForSurface } from '@/stores/playback/renditions';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { loadableMediaUrl } from '@/utils/playback/mediaPaths';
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

/** In the order of the service, through closed groups too. With no slide of the service on air, its first. */
function upcomingSlides(): SlideV3[] {
  const { timeline, live } = useUnifiedStore.getState();
  const ids = timeline.timelineOrder.flatMap((id) => timeline.groups.get(id)?.childIds ?? id);
  const next = ids.indexOf(live.current?.id ?? '') + 1;

  return slidesOf(ids.slice(next, next + resourceBudgetManager.getPreloadDistance()), timeline.slides);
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
  const { totalLimit } = computeMediaMemoryBudget(getDeviceMemoryProfile().estimatedRAM * 1024);
  return unifiedMediaCache.getMemoryStats().totalEstimatedMB > CROWDED_SHARE_OF_MEMORY * totalLimit;
}

function hasRoomForVideo(): boolean {
  const { activeVideos } = resourceBudgetManager.getUsage();
  return resourceBudgetManager.getBudget().maxActiveVideos - activeVideos >= VIDEO_PLACES_NEEDED;
}

function preloadPictures(designs: (readonly PresetNode[])[], set: BlockingSet): void {
  for (const [position, nodes] of designs.slice(0, isMemoryCrowded() ? 1 : undefined).entries()) {
    const background = findBackgroundNode(nodes);

    for (const node of nodes) {
      const [relPath] = picturePathsOf([node]);
      const entry = relPath && toPreloadEntry({ type: 'IMAGE', relPath }, null, priorityAt(position));
      if (entry) preloadMediaEntry({ ...entry, isBackground: node.id === background?.id }, set);
    }
  }
}

/** A large photo takes longer to decode than a slide may take to change. */
function decodeNextBackground(
  [nextDesign]: (readonly PresetNode[])[],
  { ownerDocument }: PreloadTarget,
): void {
  const background = findBackgroundNode(nextDesign);
  const [path] = picturePathsOf(background ? [background] : []);
  const view = ownerDocument.defaultView;
  if (!path || !view) return;

  const shown = {
    width: Math.max(PROJECTOR_CANVAS_SIZE.width, view.innerWidth * view.devicePixelRatio),
    height: Math.max(PROJECTOR_CANVAS_SIZE.height, view.innerHeight * view.devicePixelRatio),
  };
  void decodedPictures.get(loadableMediaUrl(path), shown, 'cover');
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
  const designs = upcomingSlides().map((slide) => nodesOf(slide, target.role));
  const set = createBlockingSet(target.ownerDocument);

  preloadPictures(designs, set);
  decodeNextBackground(designs, target);
  preloadNextVideo(designs, target, set);

  // What is refused or fails here is loaded, or reported, by its own box when its slide comes.
  void Promise.allSettled(set.blockingPromises);
  return () => releaseBlockingSet(set);
}
