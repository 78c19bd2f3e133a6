/*
 * Shows a short list of options in a popover and reports the one picked. Only the open state lives
 * here; the value stays with the caller, who gets it back through onChange and draws the trigger
 * from the state handed to it. Picking an option reports first and closes afterwards.
 */
import { type ReactNode, type RefObject, type SyntheticEvent, useRef, useState } from 'react';
import { Popover } from '../layers/Popover';
import { MenuItem } from './MenuItem';

interface OptionMenuProps<Value> {
  value: Value;
  options: ReadonlyArray<{ value: Value; label: ReactNode; disabled?: boolean }>;
  onChange(value: Value): void;
  /**
   * The caller has to attach triggerRef to its button, because the popover is given the same ref.
   */
  trigger(state: {
    isOpen: boolean;
    triggerRef: RefObject<HTMLButtonElement | null>;
    toggle(event?: SyntheticEvent): void;
  }): ReactNode;
  minWidth?: number;
  ariaLabel?: string;
  role?: 'menu' | 'listbox';
  panelClassName?: string;
  optionTextClass?: string;
  stopPropagation?: boolean;
}

/** One choice out of a few, under a trigger of the caller's own. */
export function OptionMenu<Value extends string | number>({
  value,
  options,
  onChange,
  trigger,
  minWidth = 140,
  ariaLabel,
  role = 'menu',
  panelClassName = 'p-1',
  optionTextClass,
  stopPropagation = false,
}: OptionMenuProps<Value>) {
  const triggerRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);

  function toggle(event?: SyntheticEvent) {
    // Keeps the click from handlers on elements around the trigger, such as a clickable card. The
    // event is optional, so toggle can also be called from code.
    if (stopPropagation) event?.stopPropagation();
    setOpen(!isOpen);
  }

  return (
    <>
      {trigger({ isOpen, triggerRef, toggle })}
      <Popover
        {...{ isOpen, triggerRef, minWidth, ariaLabel, role, panelClassName }}
        onClose={() => setOpen(false)}
      >
        {options.map((option) => (
          <MenuItem
            key={option.value}
            role={role === 'listbox' ? 'option' : undefined}
            checked={option.value === value}
            disabled={option.disabled}
            className={optionTextClass}
            onClick={() => {
              // Runs for the current option too, so onChange may receive the value it already has.
              onChange(option.value);
              setOpen(false);
            }}
          >
            {option.label}
          </MenuItem>
        ))}
      </Popover>
    </>
  );
}
