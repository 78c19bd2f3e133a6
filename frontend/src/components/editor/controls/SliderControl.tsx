import { clamp } from '@shared/utils/clamp';
import { RotateCcw } from 'lucide-react';
import { type KeyboardEvent, useEffect, useState } from 'react';
import { IconButton, Slider } from '@/components/ui';
import { beginSliderDrag, endSliderDrag } from './sliderDrag';

interface SliderControlProps {
  label: string;
  value: number;
  onChange(value: number): void;
  min?: number;
  max?: number;
  step?: number;
  unit?: string;
  formatValue?(value: number): string;
  disabled?: boolean;
  /** For a value that is costly to draw: it is handed over once, when the slider is let go. */
  commitOnRelease?: boolean;
  fillOrigin?: number;
  /** What a double-click, or the reset button, restores. */
  resetTo?: number;
  /** Without the label row, the value stands beside the slider. */
  showLabel?: boolean;
  /** The value in a bubble over the thumb, while the slider is held. */
  showTooltip?: boolean;
  showMinMax?: boolean;
}

const STEPS_BY_KEY = new Map([
  ['ArrowRight', 1],
  ['ArrowUp', 1],
  ['ArrowLeft', -1],
  ['ArrowDown', -1],
  ['PageUp', 10],
  ['PageDown', -10],
  ['Home', Number.NEGATIVE_INFINITY],
  ['End', Number.POSITIVE_INFINITY],
]);

/** It stays within the slider's width, so that no panel clips it at either end. */
function ValueBubble({ share, text }: { share: number; text: string }) {
  const percent = clamp(share, 0, 1) * 100;

  return (
    <span
      aria-hidden
      data-value={text}
      style={{ left: `${percent}%`, translate: `${-percent}% 0` }}
      className="pointer-events-none absolute bottom-full hidden rounded-xs bg-accent px-1.5 text-caption leading-5 font-medium text-on-color tabular-nums peer-focus:peer-hover:block peer-enabled:peer-active:block after:content-[attr(data-value)]"
    />
  );
}

export function SliderControl({
  label,
  value,
  onChange,
  min = 0,
  max = 100,
  step = 1,
  unit = '',
  formatValue = (shown) => shown.toFixed(step < 1 ? 1 : 0),
  disabled,
  commitOnRelease,
  fillOrigin,
  resetTo,
  showLabel = true,
  showTooltip = true,
  showMinMax,
}: SliderControlProps) {
  const [pending, setPending] = useState<number>();
  const shown = pending ?? value;
  const valueText = formatValue(shown) + unit;

  function move(to: number) {
    // Fractional steps would otherwise leave their rounding errors in the design.
    const next = Number(clamp(to, min, max).toFixed(4));
    if (next !== shown) (commitOnRelease ? setPending : onChange)(next);
  }

  function commit(next: number | undefined) {
    setPending(undefined);
    if (next !== undefined && next !== value) onChange(next);
  }

  function onKeyDown(event: KeyboardEvent) {
    const steps = STEPS_BY_KEY.get(event.key);
    if (steps === undefined) return;

    event.preventDefault();
    const isFine = event.shiftKey && event.key.startsWith('Arrow');
    move(shown + steps * (isFine ? step / 10 : step));
  }

  function release() {
    commit(pending);
    endSliderDrag();
  }

  // A flyout can close in the middle of a drag.
  useEffect(() => endSliderDrag, []);

  const reset = () => commit(resetTo);

  const track = (
    <div className="relative flex min-w-0 flex-1 flex-col">
      <Slider
        {...{ min, max, step, disabled, fillOrigin, onKeyDown }}
        ariaLabel={label}
        aria-valuetext={valueText}
        value={shown}
        onChange={move}
        onKeyUp={release}
        onPointerDown={beginSliderDrag}
        onPointerUp={release}
        onPointerCancel={release}
        onBlur={() => commit(pending)}
        onDoubleClick={reset}
        className="peer"
      />
      {showTooltip && <ValueBubble share={(shown - min) / (max - min || 1)} text={valueText} />}
      {showMinMax && (
        <div className="flex justify-between text-micro text-tertiary tabular-nums">
          <span>{min}</span>
          <span>{max}</span>
        </div>
      )}
    </div>
  );

  if (!showLabel) {
    return (
      <div className="flex flex-1 items-center gap-2">
        {track}
        <span className="w-10 text-right text-caption tabular-nums">{valueText}</span>
      </div>
    );
  }

  return (
    <div className="flex flex-col">
      <div className="flex h-5 items-center gap-1 text-caption">
        <span className="flex-1 truncate text-secondary">{label}</span>
        <span className="text-primary tabular-nums">{valueText}</span>
        {resetTo !== undefined && (
          <IconButton
            icon={RotateCcw}
            size="xs"
            label={`Reset ${label}`}
            title="Reset"
            disabled={disabled || shown === resetTo}
            onClick={reset}
            className="-mr-1"
          />
        )}
      </div>
      {track}
    </div>
  );
}

/** A slider in percent over a value that is stored as a fraction. */
export function PercentSlider({ value, onChange, ...slider }: Omit<SliderControlProps, 'unit'>) {
  return (
    <SliderControl
      {...slider}
      unit="%"
      value={Math.round(value * 100)}
      onChange={(percent) => onChange(Math.round(percent) / 100)}
    />
  );
}
