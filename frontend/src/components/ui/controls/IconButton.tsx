/*
 * Draws a square button that holds one icon and no visible text, so `label` has to supply its
 * accessible name. The same `size` name picks the box here and is passed on to `Icon`, so a new
 * key in `SIZE` must be one that `Icon` accepts too.
 */
import type { ComponentProps } from 'react';
import { cn } from '../cn';
import { Icon, type IconProps } from '../display/Icon';

const SIZE = {
  xs: 'size-[1.5rem] rounded-xs',
  sm: 'size-[2rem] rounded-sm',
  md: 'size-[2.5rem] rounded-md',
  lg: 'size-[3rem] rounded-md',
  xl: 'size-[3.5rem] rounded-lg',
};

/**
 * `enabled:` keeps hover and press effects off a disabled button, which still receives the pointer
 * in order to show the not-allowed cursor.
 */
const VARIANT = {
  ghost: 'enabled:hover:bg-hover enabled:active:bg-pressed',
  filled: 'bg-surface-3 enabled:hover:bg-surface-4',
  outlined: 'border border-default enabled:hover:border-strong',
};

/**
 * The native `color` attribute is left out to make way for the icon's `color`.
 */
interface IconButtonProps
  extends Omit<ComponentProps<'button'>, 'color' | 'children'>,
    Pick<IconProps, 'icon' | 'color' | 'semantic' | 'status'> {
  /** The accessible name, and the tooltip unless `title` gives another. */
  label: string;
  size?: keyof typeof SIZE;
  variant?: keyof typeof VARIANT;
}

/** Lights up by itself while `aria-pressed` or `aria-expanded` is true. */
export function IconButton({
  icon,
  color,
  semantic,
  status,
  label,
  title = label,
  size = 'md',
  variant = 'ghost',
  className,
  ...rest
}: IconButtonProps) {
  // `rest` comes after the name and tooltip, so a caller can override them; it also carries
  // `disabled` and the aria states that the classes respond to.
  return (
    <button
      type="button"
      aria-label={label}
      data-tooltip={title}
      {...rest}
      className={cn(
        'inline-grid shrink-0 place-items-center text-secondary transition enabled:hover:text-primary disabled:cursor-not-allowed disabled:opacity-50',
        'aria-expanded:bg-pressed aria-expanded:text-primary aria-pressed:bg-accent-soft aria-pressed:text-accent-text',
        SIZE[size],
        VARIANT[variant],
        className,
      )}
    >
      <Icon {...{ icon, size, color, semantic, status }} />
    </button>
  );
}
