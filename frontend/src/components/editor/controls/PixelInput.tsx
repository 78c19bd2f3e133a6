import { clamp } from '@shared/utils/clamp';
import type { ReactNode } from 'react';
import { TextField } from '@/components/ui';
import { arrowDirection, useDraftField } from './useDraftField';

interface PixelInputProps {
  /** A letter or a glyph inside the field. */
  label: ReactNode;
  ariaLabel: string;
  value: number;
  onChange(value: number): void;
  min?: number;
  max?: number;
  unit?: string;
  disabled?: boolean;
}

const LARGE_STEP = 10;

/** A number that is handed over as it is typed, kept within its bounds, and rounded when the field is left. */
export function PixelInput({
  label,
  ariaLabel,
  value,
  onChange,
  min = Number.NEGATIVE_INFINITY,
  max = Number.POSITIVE_INFINITY,
  unit = 'px',
  disabled,
}: PixelInputProps) {
  function send(typed: number) {
    const next = clamp(typed, min, max);
    if (Number.isFinite(typed) && next !== value) onChange(next);
  }

  const field = useDraftField(String(value), (text) => send(Math.round(Number.parseFloat(text))));

  return (
    <TextField
      {...field}
      size="sm"
      inputMode="numeric"
      aria-label={ariaLabel}
      disabled={disabled}
      className="tabular-nums"
      icon={<span className="min-w-3 shrink-0 text-caption text-tertiary">{label}</span>}
      trailing={<span className="text-caption text-tertiary">{unit}</span>}
      onFocus={(event) => event.target.select()}
      onChange={(event) => {
        field.onChange(event);
        send(Number.parseFloat(event.target.value));
      }}
      onKeyDown={(event) => {
        field.onKeyDown(event);
        const direction = arrowDirection(event);
        if (direction === 0) return;

        event.preventDefault();
        send(Math.round(value + direction * (event.shiftKey ? LARGE_STEP : 1)));
      }}
    />
  );
}
