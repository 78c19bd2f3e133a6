/*
 * Works out what an image node draws and how a picture masks an element. Recoloured SVGs become
 * data URLs, cached by markup and then by colour map, so drawing a node again doesn't repeat the
 * recolouring.
 */
import type { MediaFit, PresetNode } from '@shared/presets/node';
import { applySvgColorMapExtended } from '@shared/svg/svgColorUtils';
import { svgToDataUrl } from '@shared/svg/svgDataUrl';
import { LRUCache } from 'lru-cache';
import type { CSSProperties } from 'react';
import { createRendererLogger } from '@/utils/logger';
import { loadableMediaUrl } from '@/utils/playback/mediaPaths';

const CACHED_PICTURES = 32;
const CACHED_MAPS_PER_PICTURE = 8;

const logger = createRendererLogger('SvgColors');
const urlsByMarkup = new LRUCache<string, LRUCache<string, string>>({ max: CACHED_PICTURES });

function recoloredSvgDataUrl(svg: string, colorMap: PresetNode['svgColorMap']): string {
  const urlsByMap = urlsByMarkup.get(svg) ?? new LRUCache({ max: CACHED_MAPS_PER_PICTURE });
  // The key follows the order of the map's entries, so the same colours in another order are
  // recoloured and cached again.
  const mapKey = JSON.stringify(colorMap ?? {});
  const url =
    urlsByMap.get(mapKey) ??
    svgToDataUrl(
      applySvgColorMapExtended(svg, colorMap, (skipped) =>
        logger.warn('Skipping unknown color map value:', skipped),
      ),
    );

  // The inner `set` returns its cache, which is stored again under the markup. That puts a new
  // picture's cache in place and marks a known one as recently used.
  urlsByMarkup.set(svg, urlsByMap.set(mapKey, url));
  return url;
}

/** The source that an image node draws: its SVG with the designer's colours, or else its `src`. */
export function recoloredImageSource({
  src,
  isSvg,
  svgOriginalContent,
  svgColorMap,
}: Pick<PresetNode, 'src' | 'isSvg' | 'svgOriginalContent' | 'svgColorMap'>): string | undefined {
  // An empty colour map changes nothing, so the node keeps its `src`.
  const isRecolored = isSvg && svgOriginalContent && Object.keys(svgColorMap ?? {}).length > 0;
  return isRecolored ? recoloredSvgDataUrl(svgOriginalContent, svgColorMap) : src;
}

/** Cuts an element to the shape of a picture. */
export function pictureMaskStyle(source: string | undefined, fit: MediaFit = 'cover'): CSSProperties {
  if (!source) return {};

  const sizes = {
    cover: 'cover',
    contain: 'contain',
    fill: '100% 100%',
    none: 'auto',
    'scale-down': 'contain',
  };
  // The address stands inside a quoted CSS string, which a raw quote, backslash or line break
  // would break. A double quote becomes `%22`.
  const url = loadableMediaUrl(source).replace(/["\\\n\r]/g, encodeURIComponent);
  return {
    maskImage: `url("${url}")`,
    maskSize: sizes[fit],
    maskPosition: 'center',
    maskRepeat: 'no-repeat',
  };
}
