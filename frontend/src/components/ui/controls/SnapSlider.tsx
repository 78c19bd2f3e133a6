/*
 * A slider over evenly spaced stops, whose values may lie unevenly. `positionOfValue` turns the
 * value into a place on the track for drawing, and `valueAtPosition` turns the pointer's place
 * back into a value. The parent owns the value; only `dragging` is kept here. Pointer, arrow keys
 * and the stop labels all report through `onChange`.
 */
import { type KeyboardEvent, type PointerEvent, useState } from 'react';
import { cn } from '../cn';
import { positionOfValue, type SnapStop, valueAtPosition } from './snapScale';

interface SnapSliderProps {
  value: number;
  onChange(value: number): void;
  /** At least two, in ascending order. */
  stops: readonly SnapStop[];
  /**
   * Measured in units of the value, not pixels; left out, it is 3% of the range between the first
   * and last stop.
   */
  snapThreshold?: number;
  /**
   * Rounds values picked with the pointer; arrow keys and labels give the stops' own values.
   */
  step?: number;
  /**
   * Supplies both the spoken value and the reading below the track; without it neither is present.
   */
  formatValue?(value: number): string;
  ariaLabel: string;
  className?: string;
}

const percent = (fraction: number) => `${fraction * 100}%`;

export function SnapSlider({
  value,
  onChange,
  stops,
  snapThreshold,
  step,
  formatValue,
  ariaLabel,
  className,
}: SnapSliderProps) {
  const [dragging, setDragging] = useState(false);
  const position = positionOfValue(stops, value);
  // The divisor when placing dots and labels, which is why there must be two stops: a single one
  // would give 0 / 0.
  const lastIndex = stops.length - 1;

  function follow(event: PointerEvent<HTMLElement>) {
    const { left, width } = event.currentTarget.getBoundingClientRect();
    // On a track that starts at 200 and is 400 wide, a pointer at 300 gives 0.25. Beyond the ends
    // the fraction leaves 0 to 1, and `valueAtPosition` clamps it.
    onChange(valueAtPosition(stops, (event.clientX - left) / width, { step, snapThreshold }));
  }

  function startDrag(event: PointerEvent<HTMLElement>) {
    event.preventDefault();
    // Capture keeps the moves coming after the pointer has left the thin track. Losing it is what
    // ends the drag, so a release and a cancelled pointer are both covered.
    event.currentTarget.setPointerCapture(event.pointerId);
    setDragging(true);
    // Lets a plain press set the value without waiting for a move.
    follow(event);
  }

  function moveToNeighbour(event: KeyboardEvent) {
    if (event.key !== 'ArrowLeft' && event.key !== 'ArrowRight') return;

    event.preventDefault();
    // The strict comparisons step off a stop the value already sits on. With stops 0, 100 and
    // 1000, a value of 550 goes left to 100 and right to 1000; at either end there is no neighbour
    // and nothing is reported.
    const neighbour =
      event.key === 'ArrowLeft'
        ? stops.findLast((stop) => stop.value < value)
        : stops.find((stop) => stop.value > value);
    if (neighbour) onChange(neighbour.value);
  }

  // Labels are kept out of the Tab order because the arrow keys already reach the same stops from
  // the slider.
  return (
    <div className={cn('flex flex-col gap-1 px-2', className)}>
      <div
        role="slider"
        tabIndex={0}
        aria-label={ariaLabel}
        aria-valuemin={stops[0]?.value}
        aria-valuemax={stops[lastIndex]?.value}
        aria-valuenow={value}
        aria-valuetext={formatValue?.(value)}
        onPointerDown={startDrag}
        onPointerMove={dragging ? follow : undefined}
        onLostPointerCapture={() => setDragging(false)}
        onKeyDown={moveToNeighbour}
        className="relative flex h-5 cursor-pointer touch-none items-center rounded-full"
      >
        <span className="h-1 w-full rounded-full bg-default" />
        <span style={{ width: percent(position) }} className="absolute h-1 rounded-full bg-accent" />
        {stops.map((stop, index) => (
          <span
            key={stop.value}
            style={{ left: percent(index / lastIndex) }}
            className={cn(
              'absolute size-2 -translate-x-1/2 rounded-full',
              value >= stop.value ? 'bg-accent' : 'bg-surface-4 ring-1 ring-default',
            )}
          />
        ))}
        <span
          style={{ left: percent(position) }}
          className={cn(
            'absolute size-4 -translate-x-1/2 rounded-full border border-default bg-white shadow-control transition-[scale]',
            dragging && 'scale-110',
          )}
        />
      </div>

      <div className="relative h-4">
        {stops.map((stop, index) => (
          <button
            key={stop.value}
            type="button"
            tabIndex={-1}
            onClick={() => onChange(stop.value)}
            style={{ left: percent(index / lastIndex) }}
            className={cn(
              'absolute -translate-x-1/2 text-caption whitespace-nowrap first:-translate-x-2 last:translate-x-[calc(-100%+8px)]',
              value === stop.value ? 'font-medium text-accent-text' : 'text-tertiary hover:text-primary',
            )}
          >
            {stop.label}
          </button>
        ))}
      </div>

      {formatValue && (
        <span
          style={{ left: `clamp(4px, ${percent(position)}, 100% - 4px)` }}
          className={cn(
            'relative -translate-x-1/2 self-start text-caption tabular-nums',
            dragging ? 'text-accent-text' : 'text-secondary',
          )}
        >
          {formatValue(value)}
        </span>
      )}
    </div>
  );
}
