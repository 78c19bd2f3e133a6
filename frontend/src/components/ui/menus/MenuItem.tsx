/*
 * Draws the rows, separators and headers of menus, and the options of list boxes. A row takes its
 * ARIA role and state from the `role` and `checked` it is given, and its classes from a function
 * that can also be called without the component. Remaining properties pass through to the button.
 */
import { Check } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { cn } from '../cn';
import { Icon, type IconSource } from '../display/Icon';

/**
 * The default `{}` lets it be called with no argument, for a plain enabled row.
 */
export function menuItemClassName({ danger = false, disabled = false } = {}): string {
  return cn(
    'flex min-h-7.5 w-full items-center justify-between gap-2.5 rounded-xs px-2 py-1 text-left text-control outline-none',
    danger
      ? 'text-error hover:bg-error/12 focus-visible:bg-error/12'
      : 'text-primary hover:bg-hover focus-visible:bg-pressed aria-expanded:bg-hover',
    disabled && 'cursor-not-allowed opacity-50 hover:bg-transparent',
  );
}

export interface MenuItemLook {
  icon?: IconSource;
  subtitle?: ReactNode;
  /** At the row's end: a shortcut, a count, a chevron. */
  trailing?: ReactNode;
  /** Given at all, it makes the row one of a set of choices. */
  checked?: boolean;
  danger?: boolean;
  /**
   * Reaches the button with the other properties, so it blocks clicks as well as dimming the row.
   */
  disabled?: boolean;
  /**
   * Becomes `data-tooltip`, not the browser's own `title`.
   */
  title?: string;
}

/** One row of a menu or, with the role "option", of a list box. */
export function MenuItem({
  icon,
  subtitle,
  trailing,
  checked,
  danger,
  title,
  role,
  className,
  children,
  ...button
}: MenuItemLook & ComponentProps<'button'>) {
  // Leaving out `checked` differs from passing false: without it the row is a "menuitem" with no
  // `aria-checked`, with false it is an unchecked "menuitemradio". An option always states
  // `aria-selected`, false by default.
  const semantics =
    role === 'option'
      ? { role, 'aria-selected': checked ?? false }
      : { role: role ?? (checked === undefined ? 'menuitem' : 'menuitemradio'), 'aria-checked': checked };

  return (
    <button
      type="button"
      data-tooltip={title}
      {...semantics}
      {...button}
      className={cn(
        menuItemClassName({ danger, disabled: button.disabled }),
        checked && 'font-medium text-accent-text',
        className,
      )}
    >
      {icon && <Icon icon={icon} size={15} color={danger || checked ? 'current' : 'secondary'} />}
      <span className="min-w-0 flex-1">
        <span className="block truncate">{children}</span>
        {subtitle && <span className="block text-caption font-normal text-tertiary">{subtitle}</span>}
      </span>
      {trailing && <span className="shrink-0 text-caption text-tertiary">{trailing}</span>}
      {checked && <Icon icon={Check} size={14} />}
    </button>
  );
}

export function MenuSeparator({ role }: { role?: 'none' }) {
  return <hr role={role} className="-mx-1 my-1" />;
}

export function MenuHeader({ children }: { children: ReactNode }) {
  // The role keeps this wrapper out of the menu's structure, while its text stays readable.
  return (
    <div role="none" className="eyebrow px-2 pt-2 pb-1">
      {children}
    </div>
  );
}
