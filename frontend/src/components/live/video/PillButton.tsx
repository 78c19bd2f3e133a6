/*
 * A round icon button whose one label serves as both accessible name and tooltip, since it shows
 * no text.
 */
import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cn } from '@/components/ui';

const SIZES = {
  sm: { box: 'size-6', glyph: 13 },
  md: { box: 'size-7', glyph: 15 },
  lg: { box: 'size-8', glyph: 15 },
};

/**
 * Native button props pass through. They are spread last, so a caller can override the defaults,
 * even type or aria-label; className is taken out first and merged instead.
 */
interface PillButtonProps extends ComponentProps<'button'> {
  label: string;
  icon: LucideIcon;
  /**
   * Picks the box and the glyph together; md and lg share a glyph of 15 and differ only in the
   * box.
   */
  size: keyof typeof SIZES;
  /** The accent fill of the main button. */
  highlight?: boolean;
}

export function PillButton({
  label,
  icon: Glyph,
  size,
  highlight = false,
  className,
  ...rest
}: PillButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      data-tooltip={label}
      className={cn(
        'grid shrink-0 cursor-pointer place-items-center rounded-full transition active:scale-95',
        SIZES[size].box,
        highlight ? 'bg-accent text-on-color hover:bg-accent-hover' : 'text-secondary hover:bg-hover',
        className,
      )}
      {...rest}
    >
      <Glyph size={SIZES[size].glyph} fill={highlight ? 'currentColor' : 'none'} />
    </button>
  );
}
