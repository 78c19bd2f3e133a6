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

/** A translation that is read from the internet. */
export interface OnlineBibleVersion extends BibleVersion {
  /** What its publisher knows it by. */
  providerId: string;
}

export interface OnlineBibleText {
  verses: Omit<BibleVerse, 'translation'>[];
  /** Reports each showing of this text. */
  fumsToken?: string;
  fetchedAt: string;
}

export function sameTranslationCode(a: string | null | undefined, b: string | null | undefined): boolean {
  return Boolean(a) && a?.trim().toUpperCase() === b?.trim().toUpperCase();
}
