import { type NodeAdjust, nodeTypeOf, type PresetNode } from '../../presets/node';
import { isRecord } from '../../utils/isRecord';
import { isNeutralAdjust, normalizeAdjustValues } from './adjustValues';

/** A bake would keep only the first frame of these. */
const MAYBE_ANIMATED = /^data:image\/(gif|webp)\b|^[^?#]*\.(gif|webp)($|[?#])/i;

/** A node's adjustment in its normal form, when it names an original and changes something. */
export function readImageAdjust(node: { adjust?: unknown } | null | undefined): NodeAdjust | undefined {
  const adjust = node?.adjust;
  if (!isRecord(adjust) || isNeutralAdjust(adjust)) return undefined;

  const { src, poster } = adjust;
  if (typeof src !== 'string' || src === '') return undefined;

  return { src, ...(typeof poster === 'string' && poster && { poster }), ...normalizeAdjustValues(adjust) };
}

export function canAdjustNode(node: PresetNode | null | undefined): boolean {
  if (!node || node.locked || node.isSvg || node.isMask) return false;

  const type = nodeTypeOf(node);
  if (type !== 'image') return type === 'video';

  const source = readImageAdjust(node)?.src ?? node.src;
  return source !== undefined && source !== '' && !MAYBE_ANIMATED.test(source);
}
