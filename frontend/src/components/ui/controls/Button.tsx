/*
 * Draws a native button whose look comes from a variant table and a size table, joined by `cn`
 * with the caller's `className` last. While `loading`, the button is disabled, a spinner takes the
 * place of the left icon and the right icon is hidden. Props it does not name itself go straight
 * to the `<button>`.
 */
import { LoaderCircle } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cn } from '../cn';
import { Icon, type IconSource } from '../display/Icon';

const VARIANT = {
  primary: 'bg-accent text-on-color shadow-control hover:bg-accent-hover active:bg-accent-pressed',
  secondary: 'border border-default bg-surface-2 text-primary hover:bg-surface-3',
  danger: 'bg-danger text-on-color shadow-control hover:brightness-95',
  ghost: 'text-primary hover:bg-hover aria-expanded:bg-pressed',
  text: 'text-accent-text hover:bg-accent-soft',
  icon: 'text-secondary hover:bg-hover hover:text-primary',
};

/**
 * `look` styles the button; `glyph` is the pixel size for icons and spinner alike, so swapping the
 * left icon for the spinner does not shift the label.
 */
const SIZE = {
  sm: { look: 'h-[2rem] gap-1.5 rounded-sm px-2.5 text-control', glyph: 14 },
  md: { look: 'h-[2.5rem] gap-2 px-3.5 text-small', glyph: 16 },
  lg: { look: 'h-[3rem] gap-2 px-5 text-h4 font-semibold', glyph: 18 },
  icon: { look: 'size-[2.5rem]', glyph: 16 },
};

export interface ButtonProps extends ComponentProps<'button'> {
  variant?: keyof typeof VARIANT;
  size?: keyof typeof SIZE;
  loading?: boolean;
  fullWidth?: boolean;
  icon?: IconSource;
  rightIcon?: IconSource;
  /**
   * Overrides both `variant` and `size` and drops the children, so the accessible name has to come
   * from `aria-label`.
   */
  iconOnly?: boolean;
  /** Adds a band of light on hover, for the one thing a screen invites. */
  prominent?: boolean;
}

export function Button({
  variant = 'primary',
  size = 'md',
  loading = false,
  fullWidth,
  icon,
  rightIcon,
  iconOnly,
  prominent,
  disabled,
  title,
  className,
  children,
  ...rest
}: ButtonProps) {
  // The "icon" variant on its own also hides the children but keeps the chosen `size`; `iconOnly`
  // forces the square size as well.
  const shownVariant = iconOnly ? 'icon' : variant;
  const { look, glyph } = SIZE[iconOnly ? 'icon' : size];

  // `rest` is spread after `type`, the tooltip and the aria attributes, so a caller can replace
  // those, for instance to make a submit button. `disabled` follows it, so `loading` blocks clicks
  // whatever the caller passes.
  return (
    <button
      type="button"
      data-tooltip={title}
      aria-description={title}
      aria-busy={loading || undefined}
      {...rest}
      disabled={disabled || loading}
      className={cn(
        'inline-flex max-w-full shrink-0 items-center justify-center rounded-md font-medium transition',
        'active:duration-(--anim-instant) active:ease-sharp disabled:pointer-events-none disabled:opacity-50 motion-safe:active:scale-95',
        VARIANT[shownVariant],
        look,
        {
          'w-full shrink': fullWidth,
          'cursor-wait': loading,
          'light-sweep relative overflow-hidden': prominent,
        },
        className,
      )}
    >
      {loading ? (
        <Icon icon={LoaderCircle} size={glyph} className="motion-safe:animate-spin" />
      ) : (
        icon && <Icon icon={icon} size={glyph} />
      )}
      {shownVariant !== 'icon' && children != null && <span className="truncate">{children}</span>}
      {rightIcon && !loading && <Icon icon={rightIcon} size={glyph} />}
    </button>
  );
}
