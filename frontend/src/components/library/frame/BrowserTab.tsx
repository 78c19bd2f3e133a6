import { type ComponentProps, type KeyboardEvent, type ReactNode, useRef } from 'react';
import { PanelHeader, SearchField, Skeleton } from '@/components/ui';
import { useElementSize } from '@/hooks/workspace/useElementSize';

const NARROW_BELOW_PX = 340;

interface BrowserTabProps {
  title: string;
  /** Controls, in the header. */
  actions?: ReactNode;
  search: ComponentProps<typeof SearchField> & { 'data-tour': string };
  /** For a tab whose placeholder would be cut off in a narrow library. */
  narrowPlaceholder?: string;
  children: ReactNode;
}

/** Escape first empties the search, as the browser does it. Then Space steps the service again. */
function leaveEmptySearch({ key, currentTarget: field, nativeEvent }: KeyboardEvent<HTMLInputElement>) {
  if (key === 'Escape' && !field.value && !nativeEvent.isComposing) field.blur();
}

/** What every tab of the library has: a header, a search box and a column for the rest. */
export function BrowserTab({ title, actions, search, narrowPlaceholder, children }: BrowserTabProps) {
  const searchRef = useRef<HTMLDivElement>(null);
  const isNarrow = useElementSize(searchRef).width < NARROW_BELOW_PX;

  return (
    <>
      <PanelHeader title={title}>{actions}</PanelHeader>
      <div ref={searchRef} className="shrink-0">
        <SearchField
          {...search}
          onKeyDown={leaveEmptySearch}
          placeholder={(isNarrow && narrowPlaceholder) || search.placeholder}
          className="px-3 pt-3 pb-2"
        />
      </div>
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
