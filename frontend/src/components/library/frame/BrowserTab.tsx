import type { ComponentProps, ReactNode } from 'react';
import { PanelHeader, SearchField, Skeleton } from '@/components/ui';

interface BrowserTabProps {
  title: string;
  /** Controls, in the header. */
  actions?: ReactNode;
  search: ComponentProps<typeof SearchField> & { 'data-tour': string };
  children: ReactNode;
}

/** What every tab of the library has: a header, a search box and a column for the rest. */
export function BrowserTab({ title, actions, search, children }: BrowserTabProps) {
  return (
    <>
      <PanelHeader title={title}>{actions}</PanelHeader>
      <SearchField {...search} className="shrink-0 px-3 pt-3 pb-2" />
      {children}
    </>
  );
}

export function PlaceholderCards() {
  return (
    <div
      role="status"
      aria-label="Loading"
      className="flex min-h-0 flex-1 flex-col gap-3 overflow-hidden px-3 pt-1"
    >
      {[1, 2, 3, 4].map((row) => (
        <Skeleton key={row} className="h-20 shrink-0" />
      ))}
    </div>
  );
}
