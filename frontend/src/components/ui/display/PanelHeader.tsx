import type { ReactNode } from 'react';
import { cn } from '../cn';

interface PanelHeaderProps {
  title: string;
  /** Quiet text after the title, such as a count. */
  detail?: ReactNode;
  className?: string;
  /** Controls, at the right. */
  children?: ReactNode;
}

/** The top row of a workspace panel, so that neighbouring panels line up. */
export function PanelHeader({ title, detail, className, children }: PanelHeaderProps) {
  return (
    <div className={cn('flex h-11 shrink-0 items-center gap-2 border-b pr-2 pl-3.5', className)}>
      <h2 className="shrink-0 text-control font-semibold">{title}</h2>
      {detail && <span className="truncate text-caption text-tertiary">{detail}</span>}
      <div className="flex min-w-0 flex-1 items-center justify-end gap-1">{children}</div>
    </div>
  );
}
