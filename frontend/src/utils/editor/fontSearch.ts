/*
 * Narrows the font catalog by a search text or a category and returns it in sections. With neither
 * in force, the fonts are split into recent and recommended ones; otherwise they form one untitled
 * section.
 */
import { type FontCatalogEntry, type FontCategory, PRESET_FONT_ENTRIES } from '@shared/fonts/fontCatalog';

export type FontFilter = FontCategory | 'all';

interface FontSection {
  title?: string;
  fonts: FontCatalogEntry[];
}

/** What the font picker lists. A search looks through every category; empty sections are left out. */
export function listFonts(
  search: string,
  filter: FontFilter,
  recentFamilies: readonly string[],
): FontSection[] {
  const query = search.trim().toLowerCase();
  const matches = ({ family, category, tags }: FontCatalogEntry) =>
    query
      ? [family, category, ...tags].some((word) => word.toLowerCase().includes(query))
      : filter === 'all' || category === filter;

  const fonts = PRESET_FONT_ENTRIES.filter(matches);
  // Going through the recent families keeps their order rather than the catalog's, and drops a
  // family that the catalog does not have.
  const sections =
    query || filter !== 'all'
      ? [{ fonts }]
      : [
          {
            title: 'Recent',
            fonts: recentFamilies.flatMap((family) => fonts.filter((font) => font.family === family)),
          },
          { title: 'Recommended', fonts: fonts.filter((font) => !recentFamilies.includes(font.family)) },
        ];

  return sections.filter((section) => section.fonts.length > 0);
}
