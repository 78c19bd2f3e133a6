/*
 * Converts between values and track positions, interpolating linearly between neighbouring stops.
 * Both directions need the stops in ascending order.
 */
import { clamp } from '@shared/utils/clamp';

export interface SnapStop {
  value: number;
  label: string;
}

/** Where a value lies along the track, from 0 to 1. Stops are evenly spaced whatever their values. */
export function positionOfValue(stops: readonly SnapStop[], value: number): number {
  const upperIndex = stops.findIndex((stop) => stop.value >= value);
  if (upperIndex < 0) return 1;

  const lower = stops[upperIndex - 1];
  const upper = stops[upperIndex];
  // No lower stop means the value is at or below the first one.
  if (!lower || !upper) return 0;
  return (upperIndex - 1 + (value - lower.value) / (upper.value - lower.value)) / (stops.length - 1);
}

export function valueAtPosition(
  stops: readonly SnapStop[],
  position: number,
  { step, snapThreshold }: { step?: number; snapThreshold?: number },
): number {
  const stopValue = (index: number) => stops.at(index)?.value ?? 0;
  // With stops 0, 100 and 1000, position 0.75 becomes segment 1.5, halfway from 100 to 1000: 550.
  const segment = clamp(position, 0, 1) * (stops.length - 1);
  const lower = stopValue(Math.floor(segment));
  const exact = lower + (stopValue(Math.ceil(segment)) - lower) * (segment % 1);

  const value = step ? Math.round(exact / step) * step : exact;
  const threshold = snapThreshold ?? (stopValue(-1) - stopValue(0)) * 0.03;
  // Snapping follows rounding, so a stop that is no multiple of `step` can still be reached.
  return stops.find((stop) => Math.abs(stop.value - value) <= threshold)?.value ?? value;
}
