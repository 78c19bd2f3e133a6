import type { PassageAddress } from '@shared/bible/passage';
import type { BibleVerse, OnlineBibleText } from '@shared/bible/translation';
import { orThrow, type Result } from '@shared/bridge/contract';
import type { TranslationSource } from '@shared/timeline/slide';
import type { Translation } from '@/stores/bible/bibleStore';
import { cachedVerseSearch } from './verseSearchCache';

export interface ProvidedVerse extends Omit<BibleVerse, 'translation'> {
  /** Licensed online text comes with the token that reports its use, and the time it was fetched. */
  fumsToken?: string;
  fetchedAt?: string;
}

/** Where the text of one kind of translation comes from. Both calls reject when the source fails. */
export interface TextProvider {
  /** `maxAgeMs` is the oldest copy that will do, where the text is not on this computer. */
  passage(address: PassageAddress, translation: Translation, maxAgeMs?: number): Promise<ProvidedVerse[]>;
  search(query: string, translation: Translation, limit: number): Promise<ProvidedVerse[]>;
}

const localProvider: TextProvider = {
  async passage({ book, chapter, verseStart, verseEnd, endChapter }, { code: version }) {
    const range = { book, chapter, verseStart, verseEnd, endChapter, version };
    return (await orThrow(window.appAPI.bible.getRange(range))).verses;
  },

  search: (query, { code: version }, limit) =>
    cachedVerseSearch(
      `${version}:${limit}:${query}`,
      async () => (await orThrow(window.appAPI.bible.search({ query, version, limit }))).verses,
    ),
};

/** Licensed text is kept nowhere but on the slides that show it, where it is sealed at rest. */
const onlineProvider: TextProvider = {
  async passage(address, { providerId: bibleId = '' }, maxAgeMs) {
    const { book, chapter, verseStart, endChapter = chapter } = address;
    const { bible } = window.appAPI;

    const verse = address.verseEnd === undefined && endChapter === chapter ? verseStart : undefined;
    // Only a passage can be asked for by its age.
    if (verse !== undefined && maxAgeMs === undefined)
      return versesOf(bible.onlineGetVerse({ bibleId, book, chapter, verse }));

    const endVerse = address.verseEnd ?? verse ?? (await lastVerseOf({ bibleId, book, chapter: endChapter }));
    return versesOf(
      bible.onlineGetPassage({
        bibleId,
        book,
        startChapter: chapter,
        startVerse: verseStart ?? 1,
        endChapter,
        endVerse,
        maxAgeMs,
      }),
    );
  },

  search: (q, { providerId: bibleId = '' }, limit) =>
    versesOf(window.appAPI.bible.onlineSearch({ bibleId, q, limit })),
};

export const TEXT_PROVIDERS: Record<TranslationSource, TextProvider> = {
  local: localProvider,
  online: onlineProvider,
};

async function versesOf(reply: Promise<Result<OnlineBibleText>>): Promise<ProvidedVerse[]> {
  const { verses, fumsToken, fetchedAt } = await orThrow(reply);
  return verses.map((verse) => ({ ...verse, fumsToken, fetchedAt }));
}

async function lastVerseOf(chapter: { bibleId: string; book: string; chapter: number }): Promise<number> {
  const { verseNumbers } = await orThrow(window.appAPI.bible.onlineGetChapterVerses(chapter));
  return Math.max(1, ...verseNumbers);
}
