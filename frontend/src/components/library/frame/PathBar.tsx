import { ChevronRight } from 'lucide-react';
import { Fragment, type ReactNode } from 'react';
import { Icon } from '@/components/ui';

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
              className="h-6 truncate rounded-xs px-1.5 text-tertiary transition hover:bg-hover hover:text-primary"
            >
              {name}
            </button>
            <Icon icon={ChevronRight} size={12} color="tertiary" />
          </Fragment>
        ))}
        <span aria-current="location" className="truncate px-1.5 font-medium">
          {crumbs.at(-1)?.name}
        </span>
      </nav>
      {children}
    </div>
  );
}
