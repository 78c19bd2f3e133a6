import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cn } from '@/components/ui';

interface PillButtonProps extends ComponentProps<'button'> {
  label: string;
  icon: LucideIcon;
  /** The accent fill of the main button. */
  highlight?: boolean;
}

export function PillButton({ label, icon: Glyph, highlight = false, className, ...rest }: PillButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      data-tooltip={label}
      className={cn(
        'grid shrink-0 cursor-pointer place-items-center rounded-full transition active:scale-95',
        highlight
          ? 'size-8 bg-accent text-on-color hover:bg-accent-hover'
          : 'size-7 text-secondary hover:bg-hover',
        className,
      )}
      {...rest}
    >
      <Glyph size={15} fill={highlight ? 'currentColor' : 'none'} />
    </button>
  );
}
