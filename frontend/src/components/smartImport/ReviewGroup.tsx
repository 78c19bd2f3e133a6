/*
 * Shows one group of scanned items as a section that folds, with a checkbox for the whole group
 * and, when open, one for each item. The selection belongs to the parent: both kinds of checkbox
 * report through the same callback, and the counts are worked out again from the set that comes
 * back. The open list draws only the rows in and near view, so a library of thousands stays quick
 * to scroll.
 */
import type { ImportedSong } from '@shared/import/importedSong';
import { countOf } from '@shared/utils/countOf';
import { useVirtualizer } from '@tanstack/react-virtual';
import { ChevronRight } from 'lucide-react';
import { useRef, useState } from 'react';
import { Checkbox, cn } from '@/components/ui';
import { scrollIntoSight } from './scrollIntoSight';

/**
 * In pixels. No row is measured after drawing, so this estimate is also the real height: row 10
 * starts at 360. Content that needs more room would run into the next row.
 */
const ROW_HEIGHT = 36;

interface ItemListProps {
  items: ImportedSong[];
  /**
   * Membership goes by object identity, so two songs with the same title are ticked separately,
   * and a copy of an item would not count as selected.
   */
  selected: ReadonlySet<ImportedSong>;
  /**
   * Takes a batch: the group's checkbox sends all its items, a row sends an array of one.
   */
  onSelect(items: ImportedSong[], isSelected: boolean): void;
}

export function ReviewGroup({
  name,
  description,
  ...list
}: ItemListProps & { name: string; description: string }) {
  const { items, selected, onSelect } = list;
  const [isOpen, setIsOpen] = useState(false);
  // Must stay below useState, since React needs the same hooks to run on every render, even when
  // the group goes from empty to filled.
  if (items.length === 0) return null;

  // Counted over this group's items, because the set can hold items of other groups too.
  const count = items.filter((item) => selected.has(item)).length;
  // With 3 of 5 selected the checkbox is indeterminate and a click selects all 5; with 5 of 5 a
  // click clears them.
  const isWhole = count === items.length;

  // The ref goes from undefined to a function when the group opens, and React then calls it with
  // the section. That brings a freshly opened group into view.
  return (
    <section
      ref={isOpen ? scrollIntoSight : undefined}
      aria-label={name}
      className="shrink-0 overflow-hidden rounded-lg border bg-surface-2"
    >
      <div className="flex items-center gap-3 pl-3">
        <Checkbox
          checked={isWhole}
          indeterminate={count > 0 && !isWhole}
          onChange={() => onSelect(items, !isWhole)}
          aria-label={`${isWhole ? 'Deselect' : 'Select'} all ${name}`}
        />
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={() => setIsOpen(!isOpen)}
          className="flex h-11 flex-1 items-center gap-2 pr-3 text-control -outline-offset-2"
        >
          <span className="font-medium text-primary">{name}</span>
          <span className="text-tertiary tabular-nums">
            {isWhole ? count : `${count} of ${items.length}`}
          </span>
          <ChevronRight
            size={16}
            aria-hidden
            className={cn('ml-auto text-tertiary transition-transform', isOpen && 'rotate-90')}
          />
        </button>
      </div>

      {isOpen ? (
        <ItemList {...list} />
      ) : (
        <p className="-mt-1.5 pr-3 pb-3 pl-10 text-caption text-secondary">{description}</p>
      )}
    </section>
  );
}

/**
 * Mounted only while the group is open, so opening it again starts at the top of the list.
 */
function ItemList({ items, selected, onSelect }: ItemListProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const rows = useVirtualizer({
    count: items.length,
    // Read through a function because the ref is still null during the first render.
    getScrollElement: () => scroller.current,
    estimateSize: () => ROW_HEIGHT,
    overscan: 8,
  });

  return (
    <div ref={scroller} className="max-h-[min(16rem,34vh)] overflow-y-auto border-t">
      <ul className="relative" style={{ height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ index, start, size }) => {
          const item = items[index];

          return (
            item && (
              <li
                key={index}
                className="absolute inset-x-0 flex items-center gap-3 px-3 text-control hover:bg-hover"
                style={{ top: start, height: size }}
              >
                <Checkbox
                  checked={selected.has(item)}
                  onChange={(isSelected) => onSelect([item], isSelected)}
                  aria-label={item.title}
                />
                <span dir="auto" className="min-w-0 flex-1 truncate text-left text-primary">
                  {item.title}
                  {item.artist && <span className="ml-2 text-tertiary">{item.artist}</span>}
                </span>
                <span className="shrink-0 text-caption text-tertiary">
                  {countOf(item.slides.length, 'slide')}
                </span>
              </li>
            )
          );
        })}
      </ul>
    </div>
  );
}
