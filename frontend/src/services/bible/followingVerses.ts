import type { PassageAddress } from '@shared/bible/passage';
import { bibleTextService } from './bibleTextService';

/** Stands for a chapter's last verse, since no chapter has as many. */
export const LAST_VERSE = 999;

/** "1. Cor 13,4 and 7f" is "1 Cor 13,4, 7-8". The verses of "7ff" go on to the end of the chapter. */
export function inFigures(citation: string): string {
  return citation
    .replace(/^([123])\.(?=\s*\p{L})/u, '$1 ')
    .replace(/(?<=\df{0,2})\s+and\s+(?=\d)/gi, ', ')
    .replace(
      /(?<=[:,]\s*)(\d+)\s?(ff?)\b\.?/gi,
      (_, verse: string, { length }: string) => `${verse}-${length > 1 ? LAST_VERSE : Number(verse) + 1}`,
    );
}

/** The place with its chapter's real last verse, where it goes on to that. Nothing when the chapter can't be had. */
export async function withLastVerse(
  place: PassageAddress,
  translation?: string,
): Promise<PassageAddress | undefined> {
  if (place.verseEnd !== LAST_VERSE) return place;

  const { book, chapter, verseStart = 1 } = place;
  const whole = await bibleTextService.fetchPassageVerses({ book, chapter }, { translation });
  const last = whole.ok && whole.verse.at(-1)?.verseStart;
  return last ? { ...place, verseEnd: last > verseStart ? last : undefined } : undefined;
}
