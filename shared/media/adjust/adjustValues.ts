/*
 * Defines the adjustment sliders with their ranges and brings unchecked input into one normal
 * form. The neutral and equality checks compare that form and not the raw input, so 0.2 counts as
 * rest and 12.6 equals 13.
 */
import { clamp } from '../../utils/clamp';
import { isRecord } from '../../utils/isRecord';

/**
 * The recipe hash takes its list of permitted keys from here as well, so renaming a key changes
 * the ids of recipes that use it.
 */
export const ADJUST_KEYS = [
  'exposure',
  'brightness',
  'contrast',
  'highlights',
  'shadows',
  'blackPoint',
  'saturation',
  'vibrance',
  'warmth',
  'tint',
  'vignette',
] as const;

export type AdjustKey = (typeof ADJUST_KEYS)[number];

/** Slider positions. A missing key is a slider at rest. */
export type AdjustValues = Partial<Record<AdjustKey, number>>;

const EITHER_WAY = { min: -100, max: 100 };

export const ADJUST_RANGES: Record<AdjustKey, { min: number; max: number }> = {
  exposure: EITHER_WAY,
  brightness: EITHER_WAY,
  contrast: EITHER_WAY,
  highlights: EITHER_WAY,
  shadows: EITHER_WAY,
  blackPoint: EITHER_WAY,
  saturation: EITHER_WAY,
  vibrance: EITHER_WAY,
  warmth: EITHER_WAY,
  tint: EITHER_WAY,
  vignette: { min: 0, max: 100 },
};

/** Whole numbers within their ranges, in the order of `ADJUST_KEYS`, without the zeros. */
export function normalizeAdjustValues(candidate: unknown): AdjustValues {
  const values: AdjustValues = {};
  if (!isRecord(candidate)) return values;

  for (const key of ADJUST_KEYS) {
    const given = candidate[key];
    // Number.isFinite keeps out NaN and the infinities, which clamping alone could let through.
    if (typeof given !== 'number' || !Number.isFinite(given)) continue;

    const value = clamp(Math.round(given), ADJUST_RANGES[key].min, ADJUST_RANGES[key].max);
    // Tested after rounding and clamping, so 0.4 and a vignette of -20 are dropped too.
    if (value !== 0) values[key] = value;
  }

  return values;
}

export function isNeutralAdjust(values: unknown): boolean {
  return Object.keys(normalizeAdjustValues(values)).length === 0;
}

export function adjustValuesEqual(a: unknown, b: unknown): boolean {
  const [first, second] = [normalizeAdjustValues(a), normalizeAdjustValues(b)];

  // A key missing on both sides compares as undefined with undefined, which is equal.
  return ADJUST_KEYS.every((key) => first[key] === second[key]);
}
