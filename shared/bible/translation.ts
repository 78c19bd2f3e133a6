/** The translation that the program opens on. */
export const DEFAULT_BIBLE_CODE = 'KJV';

/** A translation stored on this computer. */
export interface BibleVersion {
  code: string;
  name: string;
  copyright?: string;
}

export interface BibleVerse {
  book: string;
  chapter: number;
  verse: number;
  text: string;
  translation: string;
}

export function sameTranslationCode(a: string | null | undefined, b: string | null | undefined): boolean {
  return Boolean(a) && a?.trim().toUpperCase() === b?.trim().toUpperCase();
}
