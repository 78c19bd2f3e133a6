/*
 * Names the shipped fonts and keeps the recent and user fonts in localStorage. storedList builds a
 * reader and a writer for one key, and the reader checks what it finds against the entry's schema
 * before handing it out. Since the array is parsed as a whole, a single bad entry makes the read
 * return an empty list.
 */
import { PRESET_FONT_ENTRIES } from '@shared/fonts/fontCatalog';
import { z } from 'zod';
import { createRendererLogger } from '@/utils/logger';

export const MAX_RECENT_FONTS = 5;

const RECENT_FONTS_STORAGE_KEY = 'orvane-recent-fonts';
const USER_FONTS_STORAGE_KEY = 'orvane-user-fonts';

/**
 * Loose, so keys not listed here survive parsing and are still there when the list is written
 * back.
 */
const fontDefinition = z.looseObject({
  family: z.string(),
  category: z.enum(['sans-serif', 'serif', 'display', 'handwriting']),
  weights: z.array(z.number()).readonly(),
  tags: z.array(z.string()).readonly().optional(),
  previewText: z.string().optional(),
  source: z.string().optional(),
});

/**
 * Picking the named keys drops the open index signature that a loose object infers, so a misspelt
 * property is a type error.
 */
export type FontDefinition = Pick<z.infer<typeof fontDefinition>, keyof typeof fontDefinition.shape>;

export const SHIPPED_FONTS: readonly FontDefinition[] = PRESET_FONT_ENTRIES;

const logger = createRendererLogger('EditorFontManager');

/** A storage that fails costs only the remembering: it never stops a font from being chosen. */
function storedList<Entry>(name: string, key: string, entry: z.ZodType<Entry>) {
  return {
    read(): Entry[] {
      try {
        // A key that was never written reads as an empty list, without a warning.
        return z.array(entry).parse(JSON.parse(localStorage.getItem(key) ?? '[]'));
      } catch (error) {
        logger.warn(`Failed to load ${name}:`, error);
        return [];
      }
    },
    write(entries: readonly Entry[]): void {
      try {
        localStorage.setItem(key, JSON.stringify(entries));
      } catch (error) {
        logger.warn(`Failed to persist ${name}:`, error);
      }
    },
  };
}

export const storedRecentFonts = storedList('recent fonts', RECENT_FONTS_STORAGE_KEY, z.string());
export const storedUserFonts = storedList<FontDefinition>(
  'user fonts',
  USER_FONTS_STORAGE_KEY,
  fontDefinition,
);
