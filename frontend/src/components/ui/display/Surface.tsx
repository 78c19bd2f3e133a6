/*
 * Turns a few look settings into classes on one element, a div unless `as` names another. Glass is
 * the same component with two presets, and other HTML attributes pass straight through.
 */
import type { ElementType, HTMLAttributes, Ref } from 'react';
import { cn } from '../cn';

const LEVEL = ['bg-surface-0', 'bg-surface-1', 'bg-surface-2', 'bg-surface-3', 'bg-surface-4'];
const BORDER = {
  none: '',
  default: 'border border-default',
  subtle: 'border border-subtle',
  focus: 'border-2 border-focus',
  error: 'border-2 border-error',
};
const RADIUS = {
  none: '',
  sm: 'rounded-sm',
  md: 'rounded-md',
  lg: 'rounded-lg',
  xl: 'rounded-xl',
  full: 'rounded-full',
};

interface SurfaceProps extends HTMLAttributes<HTMLElement> {
  ref?: Ref<HTMLElement>;
  elevation?: 0 | 1 | 2 | 3 | 4;
  glass?: boolean;
  interactive?: boolean;
  selected?: boolean;
  error?: boolean;
  border?: keyof typeof BORDER;
  radius?: keyof typeof RADIUS;
  /** In steps of the spacing scale. */
  padding?: number;
  as?: ElementType;
}

/**
 * The default of `border` reads `glass`, so `glass` must stay ahead of it in this list.
 */
export function Surface({
  elevation = 1,
  glass = false,
  interactive,
  selected,
  error,
  border = glass ? 'subtle' : 'none',
  radius = 'lg',
  padding,
  as: Element = 'div',
  className,
  style,
  ...rest
}: SurfaceProps) {
  // A selected surface takes fill 3 whatever its elevation, but glass ignores both. Padding 4
  // becomes `calc(var(--spacing) * 4)`, and a padding in the caller's `style` replaces it because
  // that is spread later.
  return (
    <Element
      {...rest}
      style={{ padding: padding && `calc(var(--spacing) * ${padding})`, ...style }}
      className={cn(
        'transition duration-(--anim-fast)',
        glass ? 'bg-glass' : LEVEL[selected ? 3 : elevation],
        BORDER[border],
        RADIUS[radius],
        interactive && ['cursor-pointer active:scale-98', glass ? 'hover:bg-hover' : 'hover:bg-surface-3'],
        selected && 'outline-2 outline-offset-2 outline-accent',
        error && 'outline-2 outline-offset-2 outline-error',
        className,
      )}
    />
  );
}

/**
 * Props come after the presets, so a caller can override either one; even an explicit undefined
 * padding removes the 4.
 */
export function Glass(props: SurfaceProps) {
  return <Surface glass padding={4} {...props} />;
}
