// The shadow behind the words of a picture. The program works it out from the background, unless the church says how much.

export const LIFT_AMOUNT_MAX = 100;
export const LIFT_AMOUNT_STEP = 5;
const LIFT_AMOUNT_DEFAULT = 50;
const OLD_STRONG_AMOUNT = 60;

export type TextLift = { kind: 'auto' | 'none' } | { kind: 'custom'; amount: number };

/** As a post or the options store it. */
export interface StoredLift {
  lift?: unknown;
  liftAmount?: unknown;
}

export const AUTO_LIFT: TextLift = { kind: 'auto' };

export function customLift(amount: unknown): TextLift {
  return { kind: 'custom', amount: snapLiftAmount(amount) ?? LIFT_AMOUNT_DEFAULT };
}

export function snapLiftAmount(value: unknown): number | undefined {
  if (typeof value !== 'number' || !Number.isFinite(value)) return undefined;
  const clamped = Math.min(LIFT_AMOUNT_MAX, Math.max(0, value));
  return Math.round(clamped / LIFT_AMOUNT_STEP) * LIFT_AMOUNT_STEP;
}

export function liftFromSaved({ lift, liftAmount }: StoredLift): TextLift {
  switch (lift) {
    case 'none':
      return { kind: 'none' };
    case 'custom':
      return customLift(liftAmount);
    // An earlier version had three steps.
    case 'strong':
      return customLift(OLD_STRONG_AMOUNT);
    default:
      return AUTO_LIFT;
  }
}

/** The options always say which kind they mean. */
export function optionsLiftFields(lift: TextLift): { lift: TextLift['kind']; liftAmount?: number } {
  return { lift: lift.kind, ...(lift.kind === 'custom' && { liftAmount: lift.amount }) };
}

/** A design says nothing of the automatic kind. */
export function designLiftFields(lift: TextLift): { lift?: 'none' | 'custom'; liftAmount?: number } {
  if (lift.kind === 'auto') return {};
  return { lift: lift.kind, ...(lift.kind === 'custom' && { liftAmount: lift.amount }) };
}
