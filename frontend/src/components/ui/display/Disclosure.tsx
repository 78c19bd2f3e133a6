import { ChevronRight } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { cn } from '../cn';
import { Icon } from './Icon';

interface DisclosureProps {
  id: string;
  open: boolean;
  className?: string;
  children: ReactNode;
}

/** A region that folds away. Its content stays mounted, and is inert while folded. */
export function Disclosure({ id, open, className, children }: DisclosureProps) {
  return (
    <div id={id} inert={!open} className={cn('disclosure', open && 'disclosure--open', className)}>
      {/* Not "hidden", which lets a focused control scroll: it would then slip away under the pointer as the region grows. */}
      <div className="min-h-0 min-w-0 overflow-clip">{children}</div>
    </div>
  );
}

/** What unfolds at the foot of a small window would else lie out of sight, as if nothing had happened. */
async function bringIntoSight(section: HTMLElement): Promise<void> {
  await Promise.allSettled(section.lastElementChild?.getAnimations().map(({ finished }) => finished) ?? []);
  section.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
}

const TOGGLE = {
  heading: 'mb-2 text-small font-semibold',
  line: 'py-1 text-control text-secondary hover:text-primary',
  card: 'w-full gap-2 rounded-lg border bg-surface-2 px-4 py-3 text-small font-semibold hover:bg-surface-3',
};

interface CollapsibleSectionProps {
  id: string;
  title: ReactNode;
  variant?: keyof typeof TOGGLE;
  defaultOpen?: boolean;
  'data-tour'?: string;
  className?: string;
  children: ReactNode;
}

export function CollapsibleSection({
  id,
  title,
  variant = 'heading',
  defaultOpen = false,
  className,
  children,
  ...anchor
}: CollapsibleSectionProps) {
  const [open, setOpen] = useState(defaultOpen);
  const sectionRef = useRef<HTMLDivElement>(null);

  function toggle() {
    setOpen(!open);
    if (!open) requestAnimationFrame(() => sectionRef.current && void bringIntoSight(sectionRef.current));
  }

  return (
    <div ref={sectionRef} className={className}>
      <button
        {...anchor}
        type="button"
        aria-expanded={open}
        aria-controls={id}
        onClick={toggle}
        className={cn('flex items-center gap-1.5 rounded-xs text-left transition-colors', TOGGLE[variant])}
      >
        <Icon
          icon={ChevronRight}
          size={variant === 'card' ? 16 : 14}
          color="tertiary"
          className={cn('transition-transform duration-(--anim-fast)', open && 'rotate-90')}
        />
        {title}
      </button>
      <Disclosure id={id} open={open}>
        {children}
      </Disclosure>
    </div>
  );
}
