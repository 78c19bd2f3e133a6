/*
 * Folds a label away in width, either on demand or when its container gets narrow. The grid column
 * shrinks from 1fr to 0fr, which CSS can animate, unlike a width of `auto`. The text stays in the
 * page while folded, so screen readers can still reach it.
 */
import type { ReactNode } from 'react';
import { cn } from '../cn';

/**
 * Container widths below which an "auto" label folds.
 */
const COLLAPSE_AT = {
  default: '@max-[151px]/control:grid-cols-[0fr] @max-[151px]/control:opacity-0',
  short: '@max-[106px]/control:grid-cols-[0fr] @max-[106px]/control:opacity-0',
};

export type CollapseAt = keyof typeof COLLAPSE_AT;

interface CollapsibleLabelProps {
  /** "auto" follows the width of the nearest element with the class `@container/control`. */
  collapsed: boolean | 'auto';
  collapseAt?: CollapseAt;
  className?: string;
  children: ReactNode;
}

export function CollapsibleLabel({
  collapsed,
  collapseAt = 'default',
  className,
  children,
}: CollapsibleLabelProps) {
  return (
    <span
      className={cn(
        'grid min-w-0 grid-cols-[1fr] transition-[grid-template-columns,opacity] duration-(--anim-fast) ease-in-out',
        collapsed === true && 'grid-cols-[0fr] opacity-0',
        collapsed === 'auto' && COLLAPSE_AT[collapseAt],
        className,
      )}
    >
      <span className="truncate">{children}</span>
    </span>
  );
}
