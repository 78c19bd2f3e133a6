/*
 * Wraps a native range input and paints its track as a gradient, coloured between `fillOrigin` and
 * the value. `onChange` receives a number instead of the event. Other input props, such as `step`
 * and `disabled`, pass through, but a `style` is replaced by the track's own.
 */
import type { ComponentProps } from 'react';
import { cn } from '../cn';

interface SliderProps extends Omit<ComponentProps<'input'>, 'onChange' | 'type'> {
  value: number;
  onChange(value: number): void;
  min?: number;
  max?: number;
  /** The value from which the fill starts. */
  fillOrigin?: number;
  ariaLabel: string;
}

/** A continuous slider. */
export function Slider({
  value,
  onChange,
  min = 0,
  max = 100,
  fillOrigin = min,
  ariaLabel,
  className,
  ...rest
}: SliderProps) {
  // `|| 1` avoids a division by zero when `min` equals `max`.
  const percentAt = (point: number) => `${((point - min) / (max - min || 1)) * 100}%`;
  // Ordering the two ends lets the fill run either way: on a range of -50 to 50 with origin 0, a
  // value of 25 fills 50% to 75%, and -25 fills 25% to 50%.
  const from = percentAt(Math.min(value, fillOrigin));
  const to = percentAt(Math.max(value, fillOrigin));

  return (
    <input
      {...rest}
      {...{ value, min, max }}
      type="range"
      aria-label={ariaLabel}
      onChange={(event) => onChange(event.target.valueAsNumber)}
      style={{
        background: `linear-gradient(to right, var(--color-default) ${from}, var(--color-accent) ${from} ${to}, var(--color-default) ${to}) center / 100% 4px no-repeat`,
      }}
      className={cn(
        'h-5 w-full min-w-0 cursor-pointer appearance-none rounded-full disabled:cursor-not-allowed disabled:opacity-50',
        '[&::-webkit-slider-thumb]:size-3.5 [&::-webkit-slider-thumb]:appearance-none [&::-webkit-slider-thumb]:rounded-full',
        '[&::-webkit-slider-thumb]:bg-white [&::-webkit-slider-thumb]:shadow-control [&::-webkit-slider-thumb]:ring-1 [&::-webkit-slider-thumb]:ring-strong',
        className,
      )}
    />
  );
}
