/*
 * Lays media items out in a scrolling grid and supplies the tile used in it. MediaRows cuts the
 * items into rows, lets the virtualizer pick those near the viewport, and calls the children
 * function for each item in them, which must return an element with a key. MediaTile is a button
 * with the item's picture, to which callers add handlers and overlays.
 */
import type { MediaItem } from '@shared/media/mediaItem';
import { chunk } from '@shared/utils/collections/chunk';
import { useVirtualizer } from '@tanstack/react-virtual';
import { type ComponentProps, type ReactNode, useRef } from 'react';
import { MediaCardPicture } from '@/components/library/cards/MediaCardPicture';
import { cn } from '@/components/ui';

/**
 * Stands in for a row's height until it is measured: 10 items in 4 columns make 3 rows, so the
 * content starts out at 270 px.
 */
const ESTIMATED_ROW_PX = 90;

interface MediaRowsProps {
  items: readonly MediaItem[];
  columns: number;
  children(item: MediaItem): ReactNode;
}

/** A scrolling grid that draws only the rows in sight, so that a library of any size opens at once. */
export function MediaRows({ items, columns, children }: MediaRowsProps) {
  const scrollerRef = useRef<HTMLDivElement>(null);
  const rows = chunk(items, columns);
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scrollerRef.current,
    estimateSize: () => ESTIMATED_ROW_PX,
    overscan: 2,
  });

  // The inner div has the height of the whole list, so the scrollbar fits although few rows exist.
  // Each row is placed at its start offset, and measureElement needs data-index to know which row
  // it has measured.
  return (
    <div ref={scrollerRef} className="min-h-0 flex-1 overflow-y-auto px-3 pt-3">
      <div className="relative" style={{ height: virtualizer.getTotalSize() }}>
        {virtualizer.getVirtualItems().map(({ key, index, start }) => (
          <div
            key={key}
            ref={virtualizer.measureElement}
            data-index={index}
            style={{ top: start, gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}
            className="absolute inset-x-0 grid gap-2 pb-2"
          >
            {rows[index]?.map(children)}
          </div>
        ))}
      </div>
    </div>
  );
}

export function MediaTile({
  item,
  className,
  children,
  ...button
}: { item: MediaItem } & ComponentProps<'button'>) {
  // The caller's props come after the defaults, so a given aria-label replaces the plain name,
  // while className is merged with the tile's own.
  return (
    <button
      type="button"
      aria-label={item.name}
      data-tooltip={item.name}
      {...button}
      className={cn(
        'relative block aspect-video w-full overflow-hidden rounded-md bg-screen text-left ring-1 ring-default transition [container-type:size] hover:ring-2 hover:ring-strong',
        className,
      )}
    >
      <MediaCardPicture media={{ ...item, rotation: 0, aspectBehavior: 'cover' }} isHovered={false} />
      {children}
    </button>
  );
}
