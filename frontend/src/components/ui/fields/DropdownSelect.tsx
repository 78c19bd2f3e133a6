/*
 * Draws a select as a button that opens a list box in a popover. The caller owns the value; this
 * component keeps just the open state. The chosen option is looked up from the value on each
 * render and feeds the button's label and icon as well as the check mark in the list. A click on
 * an option or an action closes the list first and then tells the caller.
 */
import { useRef, useState } from 'react';
import { cn } from '../cn';
import { type CollapseAt, CollapsibleLabel } from '../display/CollapsibleLabel';
import { DropdownChevron } from '../display/DropdownChevron';
import { Icon, type IconSource } from '../display/Icon';
import { Popover } from '../layers/Popover';
import { MenuHeader, MenuItem, MenuSeparator } from '../menus/MenuItem';
import { FIELD_FRAME } from './TextField';

interface Choice<Value> {
  /**
   * A missing type is what tells a choice from a divider or a header.
   */
  type?: undefined;
  value: Value;
  label: string;
  icon?: IconSource;
  subtitle?: string;
  disabled?: boolean;
  title?: string;
}

export type SelectOption<Value> = Choice<Value> | { type: 'divider' } | { type: 'header'; label: string };

interface DropdownSelectProps<Value> {
  /**
   * Null, undefined or a value that no option has shows the placeholder.
   */
  value: Value | null | undefined;
  options: readonly SelectOption<Value>[];
  onChange(value: Value): void;
  ariaLabel: string;
  id?: string;
  size?: 'sm' | 'md';
  disabled?: boolean;
  placeholder?: string;
  /**
   * Listed above the options with a separator after them. The labels serve as React keys, so they
   * must differ.
   */
  actions?: ReadonlyArray<{ label: string; icon?: IconSource; variant?: 'accent'; onClick(): void }>;
  dataTour?: string;
  collapsibleLabel?: boolean;
  /** What stays of a collapsed trigger when the chosen option has no icon. */
  collapsibleIcon?: IconSource;
  collapseAt?: CollapseAt;
  className?: string;
}

export function DropdownSelect<Value extends string | number>({
  value,
  options,
  onChange,
  ariaLabel,
  id,
  size = 'md',
  disabled,
  placeholder = 'Select...',
  actions = [],
  dataTour,
  collapsibleLabel = false,
  collapsibleIcon,
  collapseAt,
  className,
}: DropdownSelectProps<Value>) {
  const triggerRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);
  // Dividers and headers go first, since they have no value: an undefined value would otherwise
  // match a divider. If two options share a value, the first is the chosen one.
  const chosen = options
    .filter((option) => option.type === undefined)
    .find((option) => option.value === value);
  const icon = chosen?.icon ?? collapsibleIcon;

  // Builds a click handler that closes the list before it acts, so a caller that opens something
  // else does so with this list already told to close.
  const closeAnd = (act: () => void) => () => {
    setOpen(false);
    act();
  };

  // Dividers and headers have nothing unique to be keyed by, so they use their place in the list.
  function row(option: SelectOption<Value>, index: number) {
    if (option.type === 'divider') return <MenuSeparator key={`divider-${index}`} role="none" />;
    if (option.type === 'header') return <MenuHeader key={`header-${index}`}>{option.label}</MenuHeader>;

    // The label becomes the item's content and the type is dropped; icon, subtitle, disabled and
    // title pass on to the item as they are.
    const { value: optionValue, label, type: _type, ...look } = option;
    return (
      <MenuItem
        key={optionValue}
        {...look}
        role="option"
        checked={option === chosen}
        onClick={closeAnd(() => onChange(optionValue))}
      >
        {label}
      </MenuItem>
    );
  }

  return (
    <>
      <button
        ref={triggerRef}
        id={id}
        type="button"
        role="combobox"
        aria-label={ariaLabel}
        aria-haspopup="listbox"
        aria-expanded={isOpen}
        data-tour={dataTour}
        data-tooltip={collapsibleLabel ? chosen?.label : undefined}
        disabled={disabled}
        onClick={() => setOpen(!isOpen)}
        className={cn(
          FIELD_FRAME,
          'inline-flex max-w-full min-w-0 items-center gap-1.5 text-left enabled:hover:border-strong disabled:cursor-not-allowed disabled:opacity-50',
          size === 'sm' ? 'h-7 rounded-sm px-2' : 'h-8.5 px-2.5',
          className,
        )}
      >
        {icon && <Icon icon={icon} size={14} color="secondary" />}
        <CollapsibleLabel
          collapsed={collapsibleLabel && 'auto'}
          collapseAt={collapseAt}
          className={cn(!chosen && 'text-tertiary')}
        >
          {chosen?.label ?? placeholder}
        </CollapsibleLabel>
        <DropdownChevron isOpen={isOpen} className="ml-auto" />
      </button>

      <Popover
        isOpen={isOpen}
        onClose={() => setOpen(false)}
        triggerRef={triggerRef}
        role="listbox"
        ariaLabel={ariaLabel}
        minWidth={200}
        maxHeight={400}
        panelClassName="p-1"
      >
        {actions.map((action) => (
          <MenuItem
            key={action.label}
            role="option"
            icon={action.icon}
            onClick={closeAnd(action.onClick)}
            className={cn(action.variant === 'accent' && 'text-accent-text')}
          >
            {action.label}
          </MenuItem>
        ))}
        {actions.length > 0 && <MenuSeparator role="none" />}
        {options.map(row)}
      </Popover>
    </>
  );
}
