/*
 * Draws a controlled checkbox as a native input stripped of its own look, with a mark icon laid
 * over it. The parent owns the value and hears of a click through onChange. The label wraps both,
 * so a click on its text toggles too.
 */
import { Check, Minus } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { cn } from '../cn';

interface CheckboxProps extends Omit<ComponentProps<'input'>, 'onChange' | 'type' | 'ref'> {
  checked: boolean;
  onChange(checked: boolean): void;
  /** Without it, give an `aria-label`. */
  label?: ReactNode;
  indeterminate?: boolean;
}

export function Checkbox({
  checked,
  onChange,
  label,
  indeterminate = false,
  className,
  ...input
}: CheckboxProps) {
  // Indeterminate wins: with checked also true, the minus is drawn.
  const Mark = indeterminate ? Minus : Check;

  return (
    <label
      className={cn(
        'inline-flex cursor-pointer items-center gap-2 text-control has-disabled:cursor-not-allowed has-disabled:opacity-50',
        className,
      )}
    >
      <span className="relative grid size-4 shrink-0 place-items-center">
        <input
          {...input}
          ref={(element) => {
            // HTML has no attribute for this, so it is set on the element itself. React calls the
            // ref with null on detaching.
            if (element) element.indeterminate = indeterminate;
          }}
          type="checkbox"
          checked={checked}
          onChange={(event) => onChange(event.target.checked)}
          className="absolute inset-0 cursor-[inherit] appearance-none rounded-xs border border-strong transition-colors checked:border-accent checked:bg-accent indeterminate:border-accent indeterminate:bg-accent"
        />
        {(checked || indeterminate) && (
          <Mark
            aria-hidden
            size={12}
            strokeWidth={3}
            className="pointer-events-none relative text-on-color"
          />
        )}
      </span>
      {label}
    </label>
  );
}
