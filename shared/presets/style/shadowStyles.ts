/*
 * Holds a table of ready-made shadows and tells which of them a given shadow looks like. The table
 * entries are frozen and shared, so `shadowStyleValue` hands out copies, while `shadowStyleOf`
 * compares against the entries themselves within small tolerances. The polar helpers turn an
 * offset into a distance and an angle and back, rounding both ways.
 */
import type { NodeShadow, Point } from '../node';

export type ShadowStyleKey = 'soft' | 'standard' | 'strong' | 'hard' | 'glow' | 'halo';

interface ShadowStyle {
  key: ShadowStyleKey;
  label: string;
  value: Readonly<NodeShadow>;
  matchesAnyColor?: true;
  previewOnLight?: true;
}

const NO_OFFSET: Point = { x: 0, y: 0 };

function shadow(color: string, opacity: number, x: number, y: number, radius: number): Readonly<NodeShadow> {
  return Object.freeze({
    type: 'shadow',
    enabled: true,
    color,
    opacity,
    offset: Object.freeze({ x, y }),
    radius,
  });
}

export const HALO_SHADOW = shadow('#000000', 0.9, 0, 0, 16);

/**
 * Colours here must be in upper case, because `shadowStyleOf` upper-cases only the colour it is
 * given.
 */
export const SHADOW_STYLES: readonly ShadowStyle[] = [
  { key: 'soft', label: 'Soft', value: shadow('#000000', 0.4, 0, 2, 10) },
  { key: 'standard', label: 'Standard', value: shadow('#000000', 0.6, 0, 4, 8) },
  { key: 'strong', label: 'Strong', value: shadow('#000000', 0.85, 0, 6, 12) },
  { key: 'hard', label: 'Hard', value: shadow('#000000', 0.9, 3, 3, 0) },
  { key: 'glow', label: 'Glow', value: shadow('#FFFFFF', 0.85, 0, 0, 12) },
  { key: 'halo', label: 'Halo', value: HALO_SHADOW, matchesAnyColor: true, previewOnLight: true },
];

/** A copy that the caller may change. */
export function shadowStyleValue(key: ShadowStyleKey): NodeShadow {
  const style = SHADOW_STYLES.find((candidate) => candidate.key === key);
  if (!style) throw new Error(`Unknown shadow style: ${key}`);

  // The offset is copied as well, since the outer spread alone would share the frozen one and a
  // caller's write to it would throw.
  return { ...style.value, offset: { ...(style.value.offset ?? NO_OFFSET) } };
}

const withinTolerance = (a: number, b: number, tolerance: number) => Math.abs(a - b) <= tolerance;

/** The style that a shadow looks like, if any. */
export function shadowStyleOf({
  color,
  opacity,
  radius,
  offset = NO_OFFSET,
}: NodeShadow): ShadowStyleKey | undefined {
  // `enabled` is not compared, so a switched-off shadow still matches its style. A shadow without
  // a colour can match only a style that takes any colour.
  return SHADOW_STYLES.find(({ value, matchesAnyColor }) => {
    const styleOffset = value.offset ?? NO_OFFSET;

    return (
      (matchesAnyColor || value.color === color?.toUpperCase()) &&
      withinTolerance(value.opacity, opacity, 0.005) &&
      withinTolerance(styleOffset.x, offset.x, 0.5) &&
      withinTolerance(styleOffset.y, offset.y, 0.5) &&
      withinTolerance(value.radius, radius, 0.5)
    );
  })?.key;
}

// Adding zero turns a negative zero into zero.
const roundToTenth = (value: number) => Math.round(value * 10) / 10 + 0;

/** Angles are in degrees on the screen: 0 points right and 90 down. */
export function shadowOffsetFromPolar(distance: number, angle: number): Point {
  const radians = (angle * Math.PI) / 180;
  return { x: roundToTenth(distance * Math.cos(radians)), y: roundToTenth(distance * Math.sin(radians)) };
}

export function shadowOffsetToPolar({ x, y }: Point = NO_OFFSET): { distance: number; angle: number } {
  const degrees = (Math.atan2(y, x) * 180) / Math.PI;
  // `atan2` gives -180 to 180 degrees, so an offset pointing up, { x: 0, y: -4 }, comes out as -90
  // and is shifted to 270.
  return { distance: roundToTenth(Math.hypot(x, y)), angle: Math.round((degrees + 360) % 360) };
}
