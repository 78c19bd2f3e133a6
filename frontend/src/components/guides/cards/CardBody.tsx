import { type ReactNode, useContext, useEffect, useRef } from 'react';
import { Heading, Icon, type IconSource } from '@/components/ui';
import { GuideCardContext } from './GuideCardContext';

interface CardBodyProps {
  icon: IconSource;
  title: string;
  subtitle?: string;
  /** The buttons at the foot, the invited one last. */
  actions: ReactNode;
  children?: ReactNode;
}

/** The layout of every card, and of each step of one. */
export function CardBody({ icon, title, subtitle, actions, children }: CardBodyProps) {
  const { titleId } = useContext(GuideCardContext);
  const headingRef = useRef<HTMLElement>(null);

  // The button that led here is gone, and the keyboard needs a place to go on from.
  useEffect(() => {
    if (!document.activeElement || document.activeElement === document.body) headingRef.current?.focus();
  }, []);

  return (
    <div className="flex flex-col gap-4 p-6">
      <div className="flex items-center gap-3">
        <span className="grid size-10 shrink-0 place-items-center rounded-lg bg-accent-soft text-accent-text">
          <Icon icon={icon} size={20} />
        </span>
        <div className="min-w-0">
          <Heading ref={headingRef} id={titleId} level={3} as="h2" tabIndex={-1} className="outline-none">
            {title}
          </Heading>
          {subtitle && <p className="text-caption text-tertiary">{subtitle}</p>}
        </div>
      </div>
      {children && <div className="flex flex-col gap-3 text-small text-secondary">{children}</div>}
      <div className="mt-1 flex flex-wrap justify-end gap-2">{actions}</div>
    </div>
  );
}
