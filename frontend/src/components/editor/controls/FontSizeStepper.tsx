/*
 * Edits a font size by typing, by stepping with buttons or arrow keys, or by picking a preset from
 * a flyout. Typed and preset sizes pass through `setSize`, which holds them to the fixed range.
 * Steps have their own upper bound, because the current value may already lie above that range.
 * The caller holds the size, and the field shows it rounded.
 */
import { clamp } from '@shared/utils/clamp';
import { ChevronDown, Minus, Plus } from 'lucide-react';
import { IconButton, MenuItem } from '@/components/ui';
import { Flyout } from './Flyout';
import { arrowDirection, useDraftField } from './useDraftField';

const MIN_SIZE = 8;
const MAX_SIZE = 200;
const STEP = 2;
const PRESET_SIZES = [16, 24, 32, 40, 48, 56, 64, 72, 80, 96, 120, 144, 200];

interface FontSizeStepperProps {
  value: number;
  onChange(size: number): void;
  /** The size at which the text is drawn, when it had to shrink to fit its box. */
  shrunkTo?: number;
}

export function FontSizeStepper({ value, onChange, shrunkTo }: FontSizeStepperProps) {
  function setSize(size: number) {
    // Text without a leading number parses to NaN and is dropped, so the old size stays.
    if (!Number.isNaN(size)) onChange(clamp(size, MIN_SIZE, MAX_SIZE));
  }

  // At 300 only the step down is possible; at 199 a step up is still allowed, and ends at 200.
  const canStep = (direction: number) => (direction > 0 ? value < MAX_SIZE : value > MIN_SIZE);
  // A corner drag can scale a text past the largest size on offer; a step down must not jump back to it.
  const step = (direction: number) =>
    onChange(clamp(Math.round(value) + direction * STEP, MIN_SIZE, Math.max(MAX_SIZE, value)));
  // Typed text is cut to a whole number: "12.5" gives 12, and "201" gives 201, which is then
  // clamped to 200.
  const field = useDraftField(String(Math.round(value)), (text) => setSize(Number.parseInt(text, 10)));

  // The flyout's ref sits on the whole control, not on the chevron that opens it. Presses on the
  // plus and minus buttons therefore don't count as outside presses, and leave the list open.
  return (
    <Flyout
      role="listbox"
      ariaLabel="Font size presets"
      width={88}
      trigger={({ ref, ...chevron }) => (
        <div ref={ref} className="flex flex-col items-center">
          <div className="flex items-center gap-0.5">
            <IconButton
              icon={Minus}
              size="xs"
              label="Decrease font size"
              disabled={!canStep(-1)}
              onClick={() => step(-1)}
            />
            <div className="flex h-6 items-center rounded-xs border border-default focus-within:border-focus">
              <input
                {...field}
                aria-label="Font size"
                inputMode="numeric"
                onFocus={(event) => event.target.select()}
                onKeyDown={(event) => {
                  field.onKeyDown(event);
                  const direction = arrowDirection(event);
                  if (direction === 0) return;

                  // Stops the caret from jumping, even at a limit where no step follows.
                  event.preventDefault();
                  if (canStep(direction)) step(direction);
                }}
                className="w-8 pl-1 text-center text-control tabular-nums outline-none"
              />
              <IconButton
                {...chevron}
                icon={ChevronDown}
                size="xs"
                label="Show font size presets"
                className="w-4.5"
              />
            </div>
            <IconButton
              icon={Plus}
              size="xs"
              label="Increase font size"
              disabled={!canStep(1)}
              onClick={() => step(1)}
            />
          </div>
          {shrunkTo !== undefined && (
            <span className="-mb-1.5 text-micro text-warning">Shrunk to {shrunkTo} to fit</span>
          )}
        </div>
      )}
    >
      {(close) =>
        PRESET_SIZES.map((size) => (
          <MenuItem
            key={size}
            role="option"
            checked={size === Math.round(value)}
            onClick={() => {
              setSize(size);
              close();
            }}
          >
            {size}
          </MenuItem>
        ))
      }
    </Flyout>
  );
}
