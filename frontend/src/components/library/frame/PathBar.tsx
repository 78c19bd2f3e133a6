import { ChevronRight } from 'lucide-react';
import { Fragment, type ReactNode } from 'react';
import { cn, Icon } from '@/components/ui';

export interface Crumb {
  key: string;
  name: string;
  open?(): void;
}

interface PathBarProps {
  label: string;
  /** The last is where the operator stands. */
  crumbs: readonly Crumb[];
  dataTour?: string;
  /** Controls, at the right. */
  children?: ReactNode;
}

/** An ellipsis would save next to nothing on a short name, so only the long ones give way. */
const fitOf = (name = '') => (name.length > 6 ? 'truncate' : 'shrink-0');

export function PathBar({ label, crumbs, dataTour, children }: PathBarProps) {
  return (
    <div className="mb-1 flex h-7 shrink-0 items-center gap-2 px-2">
      <nav aria-label={label} data-tour={dataTour} className="flex min-w-0 flex-1 items-center text-caption">
        {crumbs.slice(0, -1).map(({ key, name, open }) => (
          <Fragment key={key}>
            <button
              type="button"
              data-tooltip={name}
              onClick={open}
              className={cn(
                'h-6 rounded-xs px-1.5 text-tertiary transition hover:bg-hover hover:text-primary',
                fitOf(name),
              )}
            >
              {name}
            </button>
            <Icon icon={ChevronRight} size={12} color="tertiary" />
          </Fragment>
        ))}
        <span aria-current="location" className={cn('px-1.5 font-medium', fitOf(crumbs.at(-1)?.name))}>
          {crumbs.at(-1)?.name}
        </span>
      </nav>
      {children}
    </div>
  );
}
