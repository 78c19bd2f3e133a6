/*
 * Turns the font manager's lists into the sections of the picker: matches for a search, one
 * category, or recent and recommended fonts. The allowed categories are applied last, to whichever
 * list was chosen.
 */
import type { FontCategory } from '@shared/fonts/fontCatalog';
import { useSyncExternalStore } from 'react';
import { editorFontManager, type FontFilter } from '@/services/editor/fonts/EditorFontManager';
import type { FontDefinition } from '@/services/editor/fonts/fontLists';

interface FontSection {
  title?: string;
  fonts: readonly FontDefinition[];
}

function sectionsFor(search: string, category: FontFilter): FontSection[] {
  // A search goes before the category, which is ignored while there is text.
  if (search.trim()) return [{ fonts: editorFontManager.searchFonts(search) }];
  if (category !== 'all') return [{ fonts: editorFontManager.getFontsByCategory(category) }];

  const { recent, recommended } = editorFontManager.getAllFonts();
  // Only spaces get this far: they find nothing to search for, but still give one list without
  // headings.
  if (search) return [{ fonts: recommended }];

  // A recent font is taken out of the recommended ones, so it is not listed twice.
  return [
    { title: 'Recent', fonts: recent },
    { title: 'Recommended', fonts: recommended.filter((font) => !recent.includes(font)) },
  ];
}

/** What the font picker lists. A search looks through every allowed category; empty sections are left out. */
export function useFontSections(
  search: string,
  category: FontFilter,
  allowedCategories: readonly FontCategory[],
): FontSection[] {
  // The version itself is not used; its change makes the component render and read the manager's
  // lists again.
  useSyncExternalStore(editorFontManager.subscribe, editorFontManager.getVersion);

  return sectionsFor(search, category)
    .map(({ title, fonts }) => ({
      title,
      fonts: fonts.filter((font) => allowedCategories.includes(font.category)),
    }))
    .filter(({ fonts }) => fonts.length > 0);
}
