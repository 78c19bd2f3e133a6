import { defaultRangeExtractor, type Range, useVirtualizer } from '@tanstack/react-virtual';
import { type ReactNode, useCallback, useDeferredValue, useLayoutEffect, useMemo, useRef } from 'react';
import { useFocusDimming } from '@/hooks/library/useFocusDimming';
import { useViewChangeGlide } from '@/hooks/library/useViewChangeGlide';
import { useElementSize } from '@/hooks/workspace/useElementSize';
import { getGridColumns, useMediaPanelStore } from '@/stores/library/mediaPanelStore';

const GAP = 12;
/** The scroll bar's own gutter makes up the rest of the margin on that side. */
const RIGHT_MARGIN = 2;
const DEFAULT_CARD_WIDTH = 200;
const OVERSCAN_ROWS = 3;

interface DimmingListProps<Item> {
  items: readonly Item[];
  renderItem(item: Item): ReactNode;
  /** The height of the row that an item leads, when that is not a card's. */
  heightOf?(item: Item, cardHeight: number): number;
  /** A change of this value means another list, which starts at its top. */
  resetKey?: unknown;
  ariaLabel: string;
  dataTour?: string;
}

/** Scrolling draws the list again on every new row, and leaves the cards that are there already alone. */
function Cell<Item>({ item, renderItem }: { item: Item; renderItem(item: Item): ReactNode }) {
  return useMemo(() => renderItem(item), [item, renderItem]);
}

/** A grid of cards that draws only the rows near the visible window. */
export function DimmingList<Item extends { id: string }>(props: DimmingListProps<Item>) {
  const { items, renderItem, heightOf, resetKey } = props;
  const scrollRef = useRef<HTMLDivElement>(null);
  const drawnRows = useRef<number[]>([]);
  const dimming = useFocusDimming({ defaultFocused: false, transitionDuration: 300 });
  useViewChangeGlide(scrollRef);

  const columns = useMediaPanelStore(getGridColumns);
  const { width } = useElementSize(scrollRef);
  const cardWidth = width > 0 ? (width - RIGHT_MARGIN) / columns - GAP : DEFAULT_CARD_WIDTH;

  const rowHeight = useCallback(
    (row: number) => {
      const cardHeight = Math.round((cardWidth * 9) / 16);
      const first = items[row * columns];
      return first && heightOf ? heightOf(first, cardHeight) : cardHeight;
    },
    [items, columns, cardWidth, heightOf],
  );

  // The rows out of sight can wait until those in sight are painted.
  const overscan = useDeferredValue(OVERSCAN_ROWS, 0);

  const virtualizer = useVirtualizer({
    count: Math.ceil(items.length / columns),
    getScrollElement: () => scrollRef.current,
    estimateSize: rowHeight,
    // Heights are exact and never measured; a new function here is what makes them be asked for again.
    getItemKey: useCallback((row: number) => `${row}:${rowHeight(row)}`, [rowHeight]),
    gap: GAP,
    paddingStart: 3,
    paddingEnd: GAP,
    overscan,
    rangeExtractor: useCallback((range: Range) => {
      // A drag ends when its card unmounts, so no row is let go during one.
      const kept = document.body.classList.contains('dragging') ? drawnRows.current : [];
      const rows = new Set([...kept.filter((row) => row < range.count), ...defaultRangeExtractor(range)]);
      drawnRows.current = [...rows].sort((a, b) => a - b);
      return drawnRows.current;
    }, []),
  });

  const shownKey = useRef(resetKey);
  useLayoutEffect(() => {
    if (shownKey.current !== resetKey) scrollRef.current?.scrollTo({ top: 0 });
    shownKey.current = resetKey;
  }, [resetKey]);

  return (
    <div
      ref={scrollRef}
      role="region"
      aria-label={props.ariaLabel}
      data-tour={props.dataTour}
      data-flip-container
      {...dimming.containerProps}
      className="isolate min-h-0 flex-1 animate-fade-in overflow-x-clip overflow-y-auto will-change-scroll [scrollbar-gutter:stable]"
    >
      <div className="relative" style={{ height: virtualizer.getTotalSize() }}>
        {virtualizer.getVirtualItems().flatMap(({ index, start }) =>
          items.slice(index * columns, (index + 1) * columns).map((item, column) => (
            <div
              key={item.id}
              data-flip-card={item.id}
              {...dimming.itemProps(item.id)}
              className="absolute"
              style={{ top: start, left: GAP + column * (cardWidth + GAP), width: cardWidth }}
            >
              <Cell item={item} renderItem={renderItem} />
            </div>
          )),
        )}
      </div>
    </div>
  );
}
