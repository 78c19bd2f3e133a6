/*
 * Edits a pixel size that may also be automatic. Each keystroke goes through `send`, which clamps
 * it and reports it if it differs from the current value; the draft field's commit sends it once
 * more, rounded. While the size is automatic the field is empty and read-only, and the switch at
 * its end is the way back to a number.
 */
import { clamp } from '@shared/utils/clamp';
import { UnfoldVertical } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton, TextField } from '@/components/ui';
import { arrowDirection, useDraftField } from './useDraftField';

interface PixelInputProps {
  /** A letter or a glyph inside the field. */
  label: ReactNode;
  ariaLabel: string;
  value: number | 'auto';
  onChange(value: number): void;
  /** Offers an automatic size, by a switch and by emptying the field. */
  onAuto?(): void;
  min?: number;
  max?: number;
  step?: number;
  /** The step of an arrow key with Shift. */
  largeStep?: number;
  unit?: string;
  disabled?: boolean;
}

const FIXED_SIZE_WITHOUT_LIMITS = 100;

/**
 * Picks the size for leaving automatic mode: the middle of the range, so 10 and 3840 give 1925.
 * With one bound it is that bound, even 0.
 */
function firstFixedSize(min: number | undefined, max: number | undefined): number {
  if (min === undefined || max === undefined) return min ?? max ?? FIXED_SIZE_WITHOUT_LIMITS;
  return Math.round((min + max) / 2);
}

/** A number that is handed over as it is typed, kept within its bounds, and rounded when the field is left. */
export function PixelInput({
  label,
  ariaLabel,
  value,
  onChange,
  onAuto,
  min,
  max,
  step = 1,
  largeStep = 10,
  unit = 'px',
  disabled,
}: PixelInputProps) {
  const isAuto = value === 'auto';

  function send(typed: number) {
    const next = clamp(typed, min ?? Number.NEGATIVE_INFINITY, max ?? Number.POSITIVE_INFINITY);
    // Checks `typed`, not `next`, because clamping would turn a typed "Infinity" into a valid
    // maximum.
    if (Number.isFinite(typed) && next !== value) onChange(next);
  }

  // An emptied field means automatic where that is offered, and otherwise changes nothing.
  const field = useDraftField(isAuto ? '' : String(value), (text) =>
    text === '' ? onAuto?.() : send(Math.round(Number.parseFloat(text))),
  );

  const trailing = (
    <>
      {!isAuto && <span className="text-caption text-tertiary">{unit}</span>}
      {onAuto && (
        <IconButton
          icon={UnfoldVertical}
          size="xs"
          label={isAuto ? 'Switch to fixed size' : 'Switch to auto size'}
          aria-pressed={isAuto}
          disabled={disabled}
          onClick={() => (isAuto ? onChange(firstFixedSize(min, max)) : onAuto())}
          className="-mr-1 aria-pressed:text-accent-text"
        />
      )}
    </>
  );

  return (
    <TextField
      {...field}
      size="sm"
      inputMode="numeric"
      aria-label={ariaLabel}
      disabled={disabled}
      readOnly={isAuto}
      placeholder={isAuto ? 'auto' : undefined}
      className="tabular-nums **:placeholder:italic"
      icon={<span className="min-w-3 shrink-0 text-caption text-tertiary">{label}</span>}
      trailing={trailing}
      onFocus={(event) => event.target.select()}
      onChange={(event) => {
        field.onChange(event);
        // An empty field parses to NaN here and sends nothing, so clearing it to retype does not
        // yet switch to automatic.
        send(Number.parseFloat(event.target.value));
      }}
      onKeyDown={(event) => {
        field.onKeyDown(event);
        const direction = arrowDirection(event);
        // An automatic size has no number to step from.
        if (direction === 0 || isAuto) return;

        event.preventDefault();
        send(Math.round(value + direction * (event.shiftKey ? largeStep : step)));
      }}
    />
  );
}
