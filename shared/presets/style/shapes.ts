import { clamp } from '../../utils/clamp';
import type { CornerRadii, PresetNode } from '../node';

export type ShapeKind = 'rectangle' | 'circle' | 'triangle';

/** The stored corner radius that means "fully round", whatever the size of the box. */
export const fullRoundCornerRadius = 9999;

export function shapeKindOf(shapeType: string | undefined): ShapeKind {
  return shapeType === 'circle' || shapeType === 'triangle' ? shapeType : 'rectangle';
}

export function clampedCornerRadius(radius: number | undefined, width: number, height: number): number {
  return clamp(radius || 0, 0, Math.min(width, height) / 2);
}

export function cornerRadiiOf(radii: Readonly<CornerRadii>, width: number, height: number): CornerRadii {
  const corner = (index: number) => clampedCornerRadius(radii[index], width, height);
  return [corner(0), corner(1), corner(2), corner(3)];
}

/** The CSS border radius of a node's box at a size in pixels; none for square corners. */
export function nodeCornerRadius(
  { cornerRadius, cornerRadii }: Pick<PresetNode, 'cornerRadius' | 'cornerRadii'>,
  width: number,
  height: number,
): string | undefined {
  const radii = cornerRadii
    ? cornerRadiiOf(cornerRadii, width, height)
    : [clampedCornerRadius(cornerRadius, width, height)];
  return radii.some((radius) => radius > 0) ? radii.map((radius) => `${radius}px`).join(' ') : undefined;
}
