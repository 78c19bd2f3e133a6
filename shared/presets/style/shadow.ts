/*
 * Fills the gaps in a stored shadow, writes it as a CSS value and scales it.
 */
import { colorWithOpacity } from '../../color/color';
import type { NodeShadow, PresetNode } from '../node';

const NO_OFFSET = { x: 0, y: 0 };

export function nodeShadow({ shadow }: Pick<PresetNode, 'shadow'>): NodeShadow | undefined {
  return shadow && { ...shadow, offset: shadow.offset ?? NO_OFFSET };
}

/**
 * A shadow without an `enabled` field is drawn, since only an explicit false turns it off.
 */
export function cssShadowOf(shadow: NodeShadow | undefined): string {
  if (!shadow || shadow.enabled === false) return 'none';

  const { offset = NO_OFFSET, radius = 0, color = '#000000', opacity = 1 } = shadow;
  return `${offset.x}px ${offset.y}px ${radius}px ${colorWithOpacity(color, opacity)}`;
}

/**
 * At ratio 0.5 an offset of 2, 4 with radius 8 becomes 1, 2 with radius 4.
 */
export function scaleShadow(shadow: NodeShadow, ratio: number): NodeShadow {
  const { offset = NO_OFFSET, radius = 0 } = shadow;
  return { ...shadow, radius: radius * ratio, offset: { x: offset.x * ratio, y: offset.y * ratio } };
}
