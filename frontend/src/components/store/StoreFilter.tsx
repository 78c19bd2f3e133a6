/*
 * Lets the user narrow the store by style and by type from a single popover. The filters belong to
 * the parent: each choice sends a complete new filter object through onChange, and only the open
 * state is kept here. The trigger sums up what is chosen, and a Clear button appears beside it
 * while a filter is set.
 */
import { type ReactNode, useRef, useState } from 'react';
import {
  Button,
  cn,
  DropdownChevron,
  FIELD_FRAME,
  MenuHeader,
  MenuItem,
  MenuSeparator,
  Popover,
} from '@/components/ui';
import { isStoreFiltered, NO_STORE_FILTERS, type StoreFilters } from '@/utils/store/filterStorePresets';
import { TYPE_LOOKS } from '../presetManager/presetKinds';
import { CATEGORY_LABELS } from './storeLooks';

/**
 * The order of these keys is the order in the menu.
 */
const TYPES = { song: TYPE_LOOKS.song.label, verse: TYPE_LOOKS.verse.label, slide: TYPE_LOOKS.slide.label };

/**
 * Names only the filters that are set, style before type. With the category on "all" and the type
 * on "song" the result is just the song label; with both on "all" the list is empty and the
 * default text steps in.
 */
function labelOf({ category, contentType }: StoreFilters): string {
  const chosen = [
    ...(category === 'all' ? [] : [CATEGORY_LABELS[category]]),
    ...(contentType === 'all' ? [] : [TYPES[contentType]]),
  ];
  return chosen.join(', ') || 'All presets';
}

interface StoreFilterProps {
  filters: StoreFilters;
  onChange(filters: StoreFilters): void;
}

/** Two choices in one menu, which stays open for the second. */
export function StoreFilter({ filters, onChange }: StoreFilterProps) {
  const triggerRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);

  // Builds the options for one filter. The Record type demands a label for each value except
  // "all", so a new category or type without one fails to compile.
  function choices<Key extends keyof StoreFilters>(
    key: Key,
    options: Record<Exclude<StoreFilters[Key], 'all'>, string>,
  ): ReactNode {
    // "All" is spread in first and so leads the list. A click replaces only this key and copies
    // the other filter over unchanged.
    return Object.entries({ all: 'All', ...options }).map(([value, label]) => (
      <MenuItem
        key={value}
        role="option"
        checked={filters[key] === value}
        onClick={() => onChange({ ...filters, [key]: value })}
      >
        {String(label)}
      </MenuItem>
    ));
  }

  return (
    <>
      <button
        ref={triggerRef}
        type="button"
        role="combobox"
        aria-label="Filter presets"
        aria-haspopup="listbox"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className={cn(
          FIELD_FRAME,
          'inline-flex h-7 max-w-45 min-w-32 items-center gap-1.5 rounded-sm px-2 text-left hover:border-strong',
        )}
      >
        <span className="truncate">{labelOf(filters)}</span>
        <DropdownChevron isOpen={isOpen} className="ml-auto" />
      </button>
      {isStoreFiltered(filters) && (
        <Button variant="text" size="sm" onClick={() => onChange(NO_STORE_FILTERS)}>
          Clear
        </Button>
      )}

      <Popover
        isOpen={isOpen}
        onClose={() => setOpen(false)}
        triggerRef={triggerRef}
        role="listbox"
        ariaLabel="Filter presets"
        minWidth={220}
        panelClassName="p-1"
      >
        <MenuHeader>Style</MenuHeader>
        {choices('category', CATEGORY_LABELS)}
        <MenuSeparator role="none" />
        <MenuHeader>Type</MenuHeader>
        {choices('contentType', TYPES)}
      </Popover>
    </>
  );
}
