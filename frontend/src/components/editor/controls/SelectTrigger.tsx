import { ChevronDown } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cn, FIELD_FRAME, Icon } from '@/components/ui';

export function Chevron() {
  return (
    <Icon
      icon={ChevronDown}
      size={12}
      color="tertiary"
      className="ml-auto transition-transform in-aria-expanded:rotate-180"
    />
  );
}

/** The closed face of a list whose choices are more than a line of text. */
export function SelectTrigger({ children, className, ...button }: ComponentProps<'button'>) {
  return (
    <button
      type="button"
      {...button}
      className={cn(
        FIELD_FRAME,
        'flex h-8 w-full items-center gap-2 rounded-sm px-2 text-left hover:border-strong',
        className,
      )}
    >
      {children}
      <Chevron />
    </button>
  );
}
