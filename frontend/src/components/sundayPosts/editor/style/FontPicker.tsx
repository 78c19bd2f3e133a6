/*
 * Offers a searchable list of fonts, each drawn in its own face. Focus stays in the search field:
 * arrow keys move a highlight through the filtered rows, and Enter or a click picks one. The
 * highlight is separate from the chosen value, which the parent owns and which carries the check
 * mark. Each scroll is asked for through a ref before the state change and made after layout.
 */
import { PRESET_FONT_ENTRIES } from '@shared/fonts/fontCatalog';
import { Check } from 'lucide-react';
import { type KeyboardEvent, useId, useLayoutEffect, useRef, useState } from 'react';
import { cn, Icon, SearchField } from '@/components/ui';
import { EDIT_POST_TEXTS as TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';

interface FontRow {
  /** Null stands for the font that goes with the lettering. */
  family: string | null;
  label: string;
}

/**
 * Labels serve as React keys as well as search text, so they must be unique.
 */
const ROWS: readonly FontRow[] = [
  { family: null, label: TEXTS.fontDefault },
  ...PRESET_FONT_ENTRIES.map(({ family }) => ({ family, label: family })),
];

interface FontPickerProps {
  value: string | undefined;
  onPick(family: string | null): void;
  disabled: boolean;
}

export function FontPicker({ value, onPick, disabled }: FontPickerProps) {
  const [query, setQuery] = useState('');
  // An index into the filtered rows, not into the full list; the two agree here because the query
  // starts empty. An undefined value matches the null row, and a font missing from the list gives
  // -1, raised to 0.
  const [active, setActive] = useState(() =>
    Math.max(
      0,
      ROWS.findIndex(({ family }) => family === (value ?? null)),
    ),
  );
  const listRef = useRef<HTMLDivElement>(null);
  // Says how the next layout pass should scroll. Moving the pointer leaves it null, so the list
  // does not slide under the pointer while rows are highlighted.
  const scrolls = useRef<'start' | 'nearest' | null>('start');
  const listId = useId();
  const rows = ROWS.filter(({ label }) => label.toLowerCase().includes(query.trim().toLowerCase()));

  // Clears the request as it is used, so it counts once. The query is a dependency because a new
  // search may leave the highlight at 0 while the rows beneath it change.
  useLayoutEffect(() => {
    const block = scrolls.current;
    scrolls.current = null;
    if (block) listRef.current?.children[active]?.scrollIntoView({ block });
  }, [active, query]);

  function onKeyDown(event: KeyboardEvent) {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    // Other keys go on to the field untouched, so typing works as usual.
    if (disabled || rows.length === 0 || (!step && event.key !== 'Enter')) return;

    // Keeps the arrows from moving the text caret and Enter from submitting a surrounding form.
    event.preventDefault();
    const chosen = rows[active];
    if (step) {
      scrolls.current = 'nearest';
      // Adding the length keeps the remainder from going negative: with 5 rows, Up from row 0
      // gives (0 - 1 + 5) % 5 = 4, and Down from row 4 gives 0.
      setActive((active + step + rows.length) % rows.length);
    } else if (chosen) onPick(chosen.family);
  }

  return (
    <div data-tour="sundayposts.edit-font" className="flex flex-col gap-2">
      <SearchField
        size="sm"
        value={query}
        placeholder={TEXTS.fontSearchLabel}
        role="combobox"
        aria-expanded
        aria-controls={listId}
        aria-activedescendant={rows.length > 0 ? `${listId}-${active}` : undefined}
        disabled={disabled}
        onKeyDown={onKeyDown}
        onChange={(text) => {
          scrolls.current = 'nearest';
          setQuery(text);
          setActive(0);
        }}
      />
      {rows.length === 0 && (
        <p role="status" className="py-2 text-caption text-tertiary">
          {TEXTS.fontNoMatch}
        </p>
      )}
      <div
        ref={listRef}
        id={listId}
        role="listbox"
        aria-label={TEXTS.fontHeading}
        className="max-h-72 overflow-y-auto"
      >
        {rows.map(({ family, label }, index) => (
          <button
            key={label}
            id={`${listId}-${index}`}
            type="button"
            role="option"
            tabIndex={-1}
            aria-selected={family === (value ?? null)}
            disabled={disabled}
            onPointerMove={() => setActive(index)}
            onClick={() => onPick(family)}
            style={family ? { fontFamily: `"${family}", sans-serif` } : undefined}
            className={cn(
              'flex h-8 w-full items-center justify-between rounded-xs px-2 text-left text-small',
              index === active && 'bg-hover',
            )}
          >
            <span className="truncate">{label}</span>
            {family === (value ?? null) && <Icon icon={Check} size={14} />}
          </button>
        ))}
      </div>
    </div>
  );
}
