/*
 * Translates the layers of an engine frame into design nodes, and its text runs into the fonts and
 * strings they need. Boxes in projector pixels become fractions of the projector canvas. Text and
 * background layers yield no node; the texts are covered by the run helpers instead.
 */
import type { FrameLayer, LayerBox, TextRun } from '@shared/engineFeed/engineFrame';
import { boxToFractions, PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import { DEFAULT_FONT_FAMILY, type PresetNode } from '@shared/presets/node';
import { mediaKindOfPath } from '@/services/playback/cache/preloadEntry';
import type { FontVariant } from '@/utils/drawing/fonts/fontLoader';

const DEFAULT_SHAPE_SIZE = { width: 100, height: 100 };

/**
 * Only missing sizes take the default, so an explicit 0 stays 0. Media without a size fill the
 * whole canvas, while shapes get the small default.
 */
function boxOf({ x = 0, y = 0, width, height }: LayerBox, size = PROJECTOR_CANVAS_SIZE) {
  return boxToFractions(
    { x, y, width: width ?? size.width, height: height ?? size.height },
    PROJECTOR_CANVAS_SIZE,
  );
}

function nodeOf(layer: FrameLayer, id: string): PresetNode | null {
  if (layer.type === 'BACKGROUND' || layer.type === 'TEXT') return null;
  if (layer.type === 'SHAPE') {
    const { shape: shapeType, fill = '#FFFFFF', ...look } = layer;
    // The order matters: `look` still carries the layer's type and pixel box, which the later
    // fields must overwrite.
    return { ...look, ...boxOf(layer, DEFAULT_SHAPE_SIZE), id, type: 'shape', shapeType, fill };
  }

  // An empty path counts as missing, so a picture layer then falls back to its `src`.
  const source = layer.type === 'VIDEO' ? layer.relPath : layer.relPath || layer.src;
  if (!source) return null;

  const fit = layer.fit === 'contain' || layer.fit === 'fill' ? layer.fit : 'cover';
  const video = layer.type === 'VIDEO' ? layer : undefined;

  // A picture layer whose path is a video's also becomes a video node, with `autoLoop` undefined.
  // A VIDEO layer that holds a still becomes an image.
  return video?.mediaType === 'video' || mediaKindOfPath(source) === 'video'
    ? { ...boxOf(layer), id, fit, type: 'video', videoSrc: source, autoLoop: video?.loopVideo }
    : { ...boxOf(layer), id, fit, type: 'image', src: source };
}

/** A frame's shapes, pictures and videos as design nodes, so that one renderer draws both kinds of frame. */
export function nodesOfLayers(layers: readonly FrameLayer[]): PresetNode[] {
  // Ids count the skipped layers too: a shape after a background is `layer-1`.
  return layers.flatMap((layer, index) => nodeOf(layer, `layer-${index}`) ?? []);
}

export function textOfRun({ content, text }: TextRun): string {
  return content || text || '';
}

export function fontOfRun({ style }: TextRun): FontVariant {
  return {
    family: style?.fontFamily || DEFAULT_FONT_FAMILY,
    weight: style?.fontWeight ?? style?.weight ?? 'normal',
    style: style?.fontStyle ?? 'normal',
  };
}

export function fontsOfLayers(layers: readonly FrameLayer[]) {
  return layers
    .flatMap((layer) => (layer.type === 'TEXT' ? layer.runs : []))
    .map((run) => ({ font: fontOfRun(run), text: textOfRun(run) || ' ' }));
}
