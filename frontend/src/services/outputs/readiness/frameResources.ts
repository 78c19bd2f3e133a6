/*
 * Finds out which fonts and pictures a frame still lacks, and loads them before the frame is
 * painted. `hasFrameResources` and `loadFrameResources` share the same two checks over the frame's
 * nodes and its layers, so they agree on what is missing. Pictures that were given up on are
 * remembered for the whole module and no longer count as missing, which lets the slide go ahead
 * without them.
 */
import type { OutputFrame } from '@shared/frames/outputFrame';
import { nodeTypeOf, type PresetNode } from '@shared/presets/node';
import { withTimeout } from '@shared/utils/withTimeout';
import { fontsOfLayers, nodesOfLayers } from '@/services/engineFeed/layerNodes';
import { mediaPerformanceMonitor } from '@/services/playback/budget/mediaPerformanceMonitor';
import {
  createBlockingSet,
  preloadMediaEntry,
  releaseBlockingSet,
} from '@/services/playback/cache/frameMedia';
import { toPreloadEntry } from '@/services/playback/cache/preloadEntry';
import { unifiedMediaCache } from '@/services/playback/cache/unifiedMediaCache';
import { libraryKeyOf } from '@/stores/playback/renditions';
import { fontVariantsOfText, isFontAvailable, loadFont } from '@/utils/drawing/fonts/fontLoader';
import { createRendererLogger } from '@/utils/logger';
import { traceBarrierEvent } from '../barrier/cycleTrace';

/** Short of the barrier's soft timeout: a slow picture must not keep the words off the screens. */
const PICTURE_WAIT_MS = 900;

const logger = createRendererLogger('FrameReadiness');

/** A picture that failed or was too slow once does not hold a slide back again. */
const attemptedPictures = new Set<string>();

/**
 * Fonts belong to a document, so one that is loaded in this window can still be missing in the
 * `owner` of another.
 */
function missingFonts({ layers }: OutputFrame, nodes: readonly PresetNode[], owner: Document) {
  const ofNodes = nodes
    .filter(({ type }) => type === 'text')
    .flatMap((node) => fontVariantsOfText(node).map((font) => ({ font, text: node.text || ' ' })));

  return [...ofNodes, ...fontsOfLayers(layers)].filter(
    ({ font, text }) => !isFontAvailable(font, text, owner),
  );
}

export function picturePathsOf(nodes: readonly PresetNode[]): string[] {
  // A node that is no image, or whose source has no library key, gives an empty list, which
  // `flatMap` drops.
  return nodes.flatMap((node) => (nodeTypeOf(node) === 'image' ? (libraryKeyOf(node.src) ?? []) : []));
}

function missingPictures({ layers }: OutputFrame, nodes: readonly PresetNode[]): string[] {
  return picturePathsOf([...nodes, ...nodesOfLayers(layers)]).filter(
    (path) => !attemptedPictures.has(path) && unifiedMediaCache.getStatus(path) !== 'ready',
  );
}

export function hasFrameResources(
  frame: OutputFrame,
  nodes: readonly PresetNode[],
  owner = document,
): boolean {
  return missingFonts(frame, nodes, owner).length === 0 && missingPictures(frame, nodes).length === 0;
}

/**
 * With no paths there is nothing to wait for, and this resolves at once.
 */
async function loadPictures(paths: string[]): Promise<void> {
  const loading = createBlockingSet();
  for (const relPath of paths) {
    const entry = toPreloadEntry({ type: 'IMAGE', relPath }, null, 0);
    if (entry) preloadMediaEntry(entry, loading);
  }

  try {
    await withTimeout(Promise.all(loading.blockingPromises), PICTURE_WAIT_MS, {
      message: 'P0 media preload timeout',
    });
  } catch (error) {
    logger.error('MediaPreloader: rendering without media', error);
    // Marks the whole batch, since the error does not tell which picture was late. For those that
    // did load it changes nothing while the cache has them ready.
    for (const path of paths) attemptedPictures.add(path);
  }

  // Reached after success and timeout alike, so the blocking set is released either way.
  releaseBlockingSet(loading);
}

/** Loads the fonts and pictures that a frame needs in `owner`. Videos never hold a frame back. Never rejects. */
export async function loadFrameResources(
  frame: OutputFrame,
  nodes: readonly PresetNode[],
  owner = document,
): Promise<void> {
  const fonts = missingFonts(frame, nodes, owner);
  const pictures = missingPictures(frame, nodes);
  const startedAt = performance.now();

  traceBarrierEvent('Preloader.BLOCKING', { fonts: fonts.length, pictures: pictures.length });
  // Both kinds load side by side, so the wait is that of the slower one. The limit of 900 ms
  // covers the pictures only.
  await Promise.all([...fonts.map(({ font, text }) => loadFont(font, text, owner)), loadPictures(pictures)]);
  traceBarrierEvent('Preloader.RESOLVED');
  mediaPerformanceMonitor.recordSuspenseWait(performance.now() - startedAt);
}
