/**
 * Lists the rotations and aspect behaviors that media can be displayed with, and picks the known
 * ones out of unchecked input. The types come from the same lists, so a new entry widens both.
 */
export const ROTATIONS = [0, 90, 180, 270] as const;
export type MediaRotation = (typeof ROTATIONS)[number];

const ASPECT_BEHAVIORS = ['contain', 'cover', 'fill', 'none', 'scale-down'] as const;
export type AspectBehavior = (typeof ASPECT_BEHAVIORS)[number];

export interface MediaDisplaySettings {
  rotation?: MediaRotation;
  aspectBehavior?: AspectBehavior;
}

/** Keeps the settings that hold a known value. Anything else is left out, never clamped. */
export function validDisplaySettings(
  candidate: { rotation?: unknown; aspectBehavior?: unknown } | undefined,
): MediaDisplaySettings {
  const rotation = ROTATIONS.find((known) => known === candidate?.rotation);
  const aspectBehavior = ASPECT_BEHAVIORS.find((known) => known === candidate?.aspectBehavior);

  // Rotation 0 is valid but falsy, hence the comparison with undefined.
  return { ...(rotation !== undefined && { rotation }), ...(aspectBehavior && { aspectBehavior }) };
}
