/*
 * Searchable font list in which real focus stays on the search field or the list box while a
 * highlighted row moves. Search text, category and allowed categories go into useFontSections, and
 * the resulting sections are flattened into one array that gives the keys their order and the rows
 * their ids. Pointer and arrow keys set the same pointedAt state, so both move a single highlight.
 * A click, Enter or Space reports the font family to the caller.
 */
import type { FontCategory } from '@shared/fonts/fontCatalog';
import { clamp } from '@shared/utils/clamp';
import { Check } from 'lucide-react';
import { type ComponentProps, type KeyboardEvent, type ReactNode, useId, useState } from 'react';
import { cn, EmptyState, Icon, MenuHeader, SearchField } from '@/components/ui';
import { useFontSections } from '@/hooks/editor/useFontSections';
import type { FontFilter } from '@/services/editor/fonts/EditorFontManager';
import type { FontDefinition } from '@/services/editor/fonts/fontLists';
import { cssFontFamily } from '@/utils/drawing/fonts/fontLoader';
import { markKeyEventHandled } from '@/utils/keyboard';
import { arrowDirection } from '../controls/useDraftField';

/**
 * Sample line for fonts that bring no previewText of their own.
 */
const CATEGORY_PREVIEW_TEXT: Record<FontCategory, string> = {
  'sans-serif': 'Be thou my vision',
  serif: 'The Lord is my shepherd',
  display: 'REJOICE',
  handwriting: 'Amazing Grace',
};

interface FontOptionProps extends ComponentProps<'button'> {
  font: FontDefinition;
  isSelected: boolean;
  isFocused: boolean;
}

/**
 * Rows are kept out of the Tab order because the keys are handled by the field and the list.
 * content-visibility lets the browser skip drawing rows that are out of view, which matters as
 * each one uses its own font.
 */
function FontOption({ font, isSelected, isFocused, ...button }: FontOptionProps) {
  return (
    <button
      type="button"
      role="option"
      tabIndex={-1}
      aria-selected={isSelected}
      {...button}
      className={cn(
        'flex h-12 w-full items-center gap-2 rounded-xs px-2 text-left [content-visibility:auto]',
        isFocused && 'bg-hover',
      )}
    >
      <span className="min-w-0 flex-1">
        <span style={{ fontFamily: cssFontFamily(font.family) }} className="block truncate text-h3">
          {font.previewText ?? CATEGORY_PREVIEW_TEXT[font.category]}
        </span>
        <span className="block text-caption text-tertiary">{font.family}</span>
      </span>
      {isSelected && <Icon icon={Check} size={14} className="text-accent-text" />}
    </button>
  );
}

interface FontListProps {
  selectedFont: string;
  activeCategory: FontFilter;
  allowedCategories: readonly FontCategory[];
  onSelect(family: string): void;
  /** Stands between the search field and the list. */
  tabs: ReactNode;
}

/** The keys move through the list from the search field too, so that typing and choosing need no Tab. */
export function FontList({ selectedFont, activeCategory, allowedCategories, onSelect, tabs }: FontListProps) {
  const listId = useId();
  const [search, setSearch] = useState('');
  const [pointedAt, setPointedAt] = useState<FontDefinition>();

  const sections = useFontSections(search, activeCategory, allowedCategories);
  const fonts = sections.flatMap((section) => section.fonts);
  // The highlight is derived, not stored: a pointed font that the search has filtered out no
  // longer counts. While there is search text the first hit takes over, so Enter picks it at once;
  // with no search nothing is highlighted until the user points.
  const focused = fonts.find((font) => font === pointedAt) ?? (search ? fonts[0] : undefined);
  // Ids come from the position in the flattened list, so they hold only for the current results.
  const idOf = (font: FontDefinition) => `${listId}-${fonts.indexOf(font)}`;

  function moveTo(index: number) {
    // On an empty list this lookup gives undefined, which clears the highlight and skips the
    // scroll.
    const font = fonts[clamp(index, 0, fonts.length - 1)];
    setPointedAt(font);
    if (font) document.getElementById(idOf(font))?.scrollIntoView({ block: 'nearest' });
  }

  function onKeyDown(event: KeyboardEvent) {
    const { key } = event;
    const direction = arrowDirection(event);
    const isInField = event.target instanceof HTMLInputElement;
    // With text in the field, Home and End belong to the caret; in an empty field they can move
    // through the list.
    const movesCaret = isInField && search !== '';

    // The direction is subtracted, so -1 steps down the list: from index 2 to 3. With nothing
    // highlighted the start is -1, and -1 - (-1) gives 0, the first font. Stepping up from there
    // gives -2, which moveTo clamps to 0 as well.
    if (direction !== 0) moveTo((focused ? fonts.indexOf(focused) : -1) - direction);
    else if (key === 'Home' && !movesCaret) moveTo(0);
    else if (key === 'End' && !movesCaret) moveTo(fonts.length - 1);
    else if (focused && (key === 'Enter' || (key === ' ' && !isInField))) onSelect(focused.family);
    else if (key === 'Escape' && search) setSearch('');
    else return;

    // Reached only by keys that did something here. Others leave through the return above, so a
    // space is still typed in the field and Escape with no search text stays free for outer
    // handlers.
    event.preventDefault();
    markKeyEventHandled(event.nativeEvent);
  }

  const navigation = { 'aria-activedescendant': focused && idOf(focused), onKeyDown };

  return (
    <>
      <SearchField
        {...navigation}
        data-autofocus
        placeholder="Search fonts..."
        aria-controls={fonts.length > 0 ? listId : undefined}
        value={search}
        onChange={setSearch}
        className="mx-2 mt-2"
      />
      {tabs}

      {fonts.length === 0 ? (
        <EmptyState title="No fonts found" description="Try a different search term" />
      ) : (
        <div
          {...navigation}
          id={listId}
          role="listbox"
          aria-label="Font list"
          tabIndex={0}
          className="min-h-0 flex-1 overflow-y-auto p-1 -outline-offset-2"
        >
          {sections.map(({ title, fonts: rows }) => (
            <div key={title ?? 'found'} role="group" aria-label={title}>
              {title && <MenuHeader>{title}</MenuHeader>}
              {rows.map((font) => (
                <FontOption
                  key={`${font.source}:${font.family}`}
                  id={idOf(font)}
                  font={font}
                  isSelected={font.family === selectedFont}
                  isFocused={font === focused}
                  onPointerMove={() => setPointedAt(font)}
                  onClick={() => onSelect(font.family)}
                />
              ))}
            </div>
          ))}
        </div>
      )}
    </>
  );
}
