import type { FontCatalogEntry, FontCategory } from '@shared/fonts/fontCatalog';
import { clamp } from '@shared/utils/clamp';
import { Check, Type } from 'lucide-react';
import { type KeyboardEvent, useId, useState } from 'react';
import {
  cn,
  EmptyState,
  Icon,
  MenuHeader,
  markKeyEventHandled,
  SearchField,
  type Tab,
  Tabs,
} from '@/components/ui';
import { cssFontFamily } from '@/renderer/fonts/fontLoader';
import { rememberFont, usePickerMemory } from '@/stores/editor/pickerMemory';
import { type FontFilter, listFonts } from '@/utils/editor/fontSearch';
import { Flyout } from '../controls/Flyout';
import { Chevron } from '../controls/SelectTrigger';
import { ToolbarIconButton } from '../controls/ToolbarIconButton';
import { arrowDirection } from '../controls/useDraftField';

const CATEGORY_TABS: Tab<FontFilter>[] = [
  { id: 'all', label: 'All' },
  { id: 'sans-serif', label: 'Sans' },
  { id: 'serif', label: 'Serif' },
  { id: 'display', label: 'Display' },
  { id: 'handwriting', label: 'Script' },
];

const CATEGORY_PREVIEW_TEXT: Record<FontCategory, string> = {
  'sans-serif': 'Be thou my vision',
  serif: 'The Lord is my shepherd',
  display: 'REJOICE',
  handwriting: 'Amazing Grace',
};

interface FontChoice {
  value: string;
  onChange(family: string): void;
}

interface FontListProps extends FontChoice {
  filter: FontFilter;
  onFilterChange(filter: FontFilter): void;
}

/** The focus stays in the search field, from where the arrow keys move through the list. */
function FontList({ value, onChange, filter, onFilterChange }: FontListProps) {
  const listId = useId();
  const recentFonts = usePickerMemory((memory) => memory.recentFonts);
  const [search, setSearch] = useState('');
  const [pointedAt, setPointedAt] = useState<FontCatalogEntry>();

  const sections = listFonts(search, filter, recentFonts);
  const fonts = sections.flatMap((section) => section.fonts);
  const active = fonts.find((font) => font === pointedAt) ?? (search ? fonts[0] : undefined);
  const idOf = (font: FontCatalogEntry) => `${listId}-${font.catalogId}`;

  function moveTo(index: number) {
    const font = fonts[clamp(index, 0, fonts.length - 1)];
    setPointedAt(font);
    if (font) document.getElementById(idOf(font))?.scrollIntoView({ block: 'nearest' });
  }

  function onKeyDown(event: KeyboardEvent) {
    const direction = arrowDirection(event);

    if (direction !== 0) moveTo((active ? fonts.indexOf(active) : -1) - direction);
    else if (event.key === 'Home' && !search) moveTo(0);
    else if (event.key === 'End' && !search) moveTo(fonts.length - 1);
    else if (event.key === 'Enter' && active) onChange(active.family);
    else if (event.key === 'Escape' && search) setSearch('');
    else return;

    event.preventDefault();
    markKeyEventHandled(event.nativeEvent);
  }

  return (
    <>
      <SearchField
        data-autofocus
        placeholder="Search fonts..."
        aria-controls={fonts.length > 0 ? listId : undefined}
        aria-activedescendant={active && idOf(active)}
        value={search}
        onChange={setSearch}
        onKeyDown={onKeyDown}
        className="mx-2 mt-2"
      />
      <Tabs
        ariaLabel="Font categories"
        tabs={CATEGORY_TABS}
        activeId={filter}
        onSelect={onFilterChange}
        className="justify-between px-3"
      />

      {fonts.length === 0 ? (
        <EmptyState title="No fonts found" description="Try a different search term" />
      ) : (
        <div
          id={listId}
          role="listbox"
          aria-label="Font list"
          tabIndex={0}
          onKeyDown={onKeyDown}
          className="min-h-0 flex-1 overflow-y-auto p-1 -outline-offset-2"
        >
          {sections.map(({ title, fonts: rows }) => (
            <div key={title ?? 'found'} role="group" aria-label={title}>
              {title && <MenuHeader>{title}</MenuHeader>}
              {rows.map((font) => (
                <button
                  key={font.family}
                  id={idOf(font)}
                  type="button"
                  role="option"
                  tabIndex={-1}
                  aria-selected={font.family === value}
                  onPointerMove={() => setPointedAt(font)}
                  onClick={() => onChange(font.family)}
                  // A row that is out of sight is not laid out, so its font is not fetched until it is needed.
                  className={cn(
                    'flex h-12 w-full items-center gap-2 rounded-xs px-2 text-left [content-visibility:auto]',
                    font === active && 'bg-hover',
                  )}
                >
                  <span className="min-w-0 flex-1">
                    <span
                      style={{ fontFamily: cssFontFamily(font.family) }}
                      className="block truncate text-h3"
                    >
                      {font.previewText ?? CATEGORY_PREVIEW_TEXT[font.category]}
                    </span>
                    <span className="block text-caption text-tertiary">{font.family}</span>
                  </span>
                  {font.family === value && <Icon icon={Check} size={14} className="text-accent-text" />}
                </button>
              ))}
            </div>
          ))}
        </div>
      )}
    </>
  );
}

export function FontPicker({ value, onChange }: FontChoice) {
  const [filter, setFilter] = useState<FontFilter>('all');

  return (
    <Flyout
      ariaLabel="Fonts"
      width={288}
      className="flex h-105 flex-col overflow-hidden p-0"
      trigger={(trigger) => (
        <ToolbarIconButton {...trigger} icon={Type} ariaLabel={`Font: ${value}`} readout={value}>
          <Chevron />
        </ToolbarIconButton>
      )}
    >
      {(close) => (
        <FontList
          value={value}
          filter={filter}
          onFilterChange={setFilter}
          onChange={(family) => {
            rememberFont(family);
            onChange(family);
            close();
          }}
        />
      )}
    </Flyout>
  );
}
