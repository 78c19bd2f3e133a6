/*
 * Toolbar button that shows the current font and opens a flyout with category tabs above the font
 * list. The picker owns the active category and builds the tabs, while FontList owns the search.
 * The chosen family travels back through onChange.
 */
import type { FontCategory } from '@shared/fonts/fontCatalog';
import { BookOpen, type LucideIcon, Megaphone, PenLine, Type } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Tabs } from '@/components/ui';
import { editorFontManager, type FontFilter } from '@/services/editor/fonts/EditorFontManager';
import { Flyout } from '../controls/Flyout';
import { Chevron } from '../controls/SelectTrigger';
import { ToolbarIconButton } from '../controls/ToolbarIconButton';
import { FontList } from './FontList';

/**
 * Covers each filter, including 'all', which has no icon.
 */
const FONT_CATEGORIES: Record<FontFilter, { label: string; icon?: LucideIcon }> = {
  all: { label: 'All' },
  'sans-serif': { label: 'Sans', icon: Type },
  serif: { label: 'Serif', icon: BookOpen },
  display: { label: 'Display', icon: Megaphone },
  handwriting: { label: 'Script', icon: PenLine },
};

const EVERY_CATEGORY: readonly FontCategory[] = ['sans-serif', 'serif', 'display', 'handwriting'];

interface FontPickerProps {
  value: string;
  onChange(family: string): void;
  allowedCategories?: readonly FontCategory[];
}

export function FontPicker({ value, onChange, allowedCategories }: FontPickerProps) {
  const [activeCategory, setActiveCategory] = useState<FontFilter>('all');
  // An empty list counts the same as none given: all four categories are offered.
  const categories = allowedCategories?.length ? allowedCategories : EVERY_CATEGORY;

  // Starts the preload when the picker mounts, before the flyout is opened. The void keeps the
  // call's result from being returned to React as a cleanup function.
  useEffect(() => void editorFontManager.preloadBundledFonts(), []);

  // 'all' comes first, followed by just the permitted categories in the order they were given.
  const tabs = (
    <Tabs<FontFilter>
      ariaLabel="Font categories"
      tabs={(['all', ...categories] as const).map((id) => ({ id, ...FONT_CATEGORIES[id] }))}
      activeId={activeCategory}
      onSelect={setActiveCategory}
      className="justify-between gap-0 px-3 *:gap-1"
    />
  );

  return (
    <Flyout
      ariaLabel="Fonts"
      width={320}
      className="flex h-105 flex-col overflow-hidden p-0"
      trigger={(trigger) => (
        <ToolbarIconButton {...trigger} icon={Type} ariaLabel={`Font: ${value}`} readout={value}>
          <Chevron />
        </ToolbarIconButton>
      )}
    >
      {(close) => (
        <FontList
          selectedFont={value}
          activeCategory={activeCategory}
          allowedCategories={categories}
          tabs={tabs}
          onSelect={(family) => {
            // The font is noted as recent, then reported, and the flyout closes last.
            editorFontManager.addToRecent(family);
            onChange(family);
            close();
          }}
        />
      )}
    </Flyout>
  );
}
