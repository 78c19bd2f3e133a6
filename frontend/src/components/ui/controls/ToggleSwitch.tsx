/*
 * A switch without state of its own: a click reports the opposite of `checked`, and the knob moves
 * only once the host passes the new value back.
 */
import { cn } from '../cn';

interface ToggleSwitchProps {
  checked: boolean;
  onChange(checked: boolean): void;
  /** The accessible name; the visible text is the host's. */
  label: string;
  id?: string;
  disabled?: boolean;
  dataTour?: string;
  describedBy?: string;
}

export function ToggleSwitch({
  checked,
  onChange,
  label,
  id,
  disabled,
  dataTour,
  describedBy,
}: ToggleSwitchProps) {
  // The knob travels exactly 4 spacing units: the track is 9 wide, less 0.5 of padding on each
  // side and the knob's own 4. Changing one of these sizes means changing the shift too.
  return (
    <button
      id={id}
      type="button"
      role="switch"
      aria-checked={checked}
      aria-label={label}
      aria-describedby={describedBy}
      data-tour={dataTour}
      disabled={disabled}
      onClick={() => onChange(!checked)}
      className={cn(
        'flex h-5 w-9 shrink-0 items-center rounded-full p-0.5 transition-colors disabled:cursor-not-allowed disabled:opacity-50',
        checked ? 'bg-accent' : 'bg-strong',
      )}
    >
      <span
        className={cn(
          'size-4 rounded-full bg-white shadow-control transition-transform ease-spring',
          checked && 'translate-x-4',
        )}
      />
    </button>
  );
}
