/*
 * Builds a small badge by picking one class from each of several lookup tables. Position, inset,
 * level and tone are independent of each other, and `className` comes last so that it can override
 * them. The children and `data-tour` reach the span through `rest`.
 */
import type { ReactNode } from 'react';
import { cn } from '../cn';

const POSITION = {
  'top-left': 'top-0 left-0',
  'top-right': 'top-0 right-0',
  'bottom-left': 'bottom-0 left-0',
  'bottom-right': 'bottom-0 right-0',
};
const INSET = { sm: 'm-[0.375rem]', md: 'm-[0.5rem]', lg: 'm-[0.75rem]' };
const LEVEL = { low: 'z-10', mid: 'z-20', high: 'z-30' };
const TONE = {
  accent: 'bg-accent text-on-color',
  error: 'bg-danger text-on-color',
  warning: 'bg-warning text-inverse',
  live: 'bg-live text-on-color',
  overlay: 'bg-black/65 text-white',
  neutral: 'bg-surface-4 text-primary',
};
const PILL = { sm: 'px-1.5 py-px', md: 'px-2 py-0.5' };

interface CornerBadgeProps {
  position?: keyof typeof POSITION;
  inset?: keyof typeof INSET;
  /**
   * Stacking level, for badges that overlap other layers of the card.
   */
  z?: keyof typeof LEVEL;
  tone?: keyof typeof TONE;
  shape?: 'pill' | 'circle';
  /**
   * Applies to pills only; a circle has a fixed size.
   */
  size?: keyof typeof PILL;
  /** Otherwise clicks fall through to the card beneath. */
  interactive?: boolean;
  title?: string;
  /**
   * Also gives the badge the role of an image, so assistive technology reads this text in place of
   * the content.
   */
  ariaLabel?: string;
  'data-tour'?: string;
  className?: string;
  children?: ReactNode;
}

/** A badge in a corner of the nearest positioned element. */
export function CornerBadge({
  position = 'top-right',
  inset = 'sm',
  z = 'mid',
  tone = 'overlay',
  shape = 'pill',
  size = 'sm',
  interactive = false,
  title,
  ariaLabel,
  className,
  ...rest
}: CornerBadgeProps) {
  // Without `interactive` the badge takes no pointer events at all, so a handler or hover effect
  // on it needs that flag.
  return (
    <span
      {...rest}
      {...(ariaLabel && { role: 'img', 'aria-label': ariaLabel })}
      data-tooltip={title}
      className={cn(
        'absolute inline-flex items-center justify-center gap-1 rounded-full text-micro font-semibold whitespace-nowrap shadow-md select-none',
        [POSITION[position], INSET[inset], LEVEL[z], TONE[tone]],
        shape === 'circle' ? 'size-[1.25rem]' : PILL[size],
        !interactive && 'pointer-events-none',
        className,
      )}
    />
  );
}
