import { nodeTypeOf, type PresetNode } from '@shared/presets/node';
import { normalizedCrop, normalizedFit } from '@shared/presets/style/crop';
import { nodeCornerRadius } from '@shared/presets/style/shapes';
import { cssTransformOf } from '@shared/presets/style/transforms';
import type { CSSProperties } from 'react';
import { pictureMaskStyle, recoloredImageSource } from './imageSource';

const PLACEHOLDER_OPACITY = 0.6;

const BLEND_MODES = [
  'multiply',
  'screen',
  'overlay',
  'darken',
  'lighten',
  'color-dodge',
  'color-burn',
  'hard-light',
  'soft-light',
  'difference',
  'exclusion',
  'hue',
  'saturation',
  'color',
  'luminosity',
  'plus-lighter',
] as const;

const TEXT_PLACEHOLDER: CSSProperties = {
  overflow: 'hidden',
  fontStyle: 'italic',
  background: 'rgba(255,255,255,0.05)',
  outline: '1px dashed rgba(255,255,255,0.3)',
  outlineOffset: -1,
  borderRadius: 8,
};

const isMediaNode = (node: PresetNode) => nodeTypeOf(node) === 'image' || nodeTypeOf(node) === 'video';

/**
 * A picture or video takes quarter turns inside its box, so that a turned photo still fills the screen.
 * Any other angle, and anything that must stay in line with a crop or a mask, turns the box itself.
 */
export function innerRotationOf(node: PresetNode): number {
  const { rotation = 0 } = node;
  return isMediaNode(node) && rotation % 90 === 0 && !node.isSvg && !normalizedCrop(node) ? rotation : 0;
}

function clipStyle(node: PresetNode): CSSProperties {
  if (nodeTypeOf(node) === 'text') return node.isPlaceholder ? TEXT_PLACEHOLDER : {};
  if (!isMediaNode(node)) return {};

  return {
    overflow: 'hidden',
    borderRadius: node.isPlaceholder ? 6 : nodeCornerRadius(node, node.width, node.height),
    // The mask is what makes a texture follow the drawing's shape.
    ...(node.isSvg && node.texture && pictureMaskStyle(recoloredImageSource(node), normalizedFit(node.fit))),
  };
}

/** The style of the box around a node that is given in canvas pixels. */
export function nodeBoxStyle(node: PresetNode): CSSProperties {
  return {
    position: 'absolute',
    left: node.x,
    top: node.y,
    width: node.width,
    height: node.height,
    transform: cssTransformOf({ ...node, rotation: (node.rotation ?? 0) - innerRotationOf(node) }),
    opacity: (node.opacity ?? 1) * (node.isPlaceholder ? PLACEHOLDER_OPACITY : 1),
    mixBlendMode: BLEND_MODES.find((mode) => mode === node.blendMode),
    isolation: 'isolate',
    pointerEvents: 'none',
    ...clipStyle(node),
  };
}
