import type { PassageAddress } from '@shared/bible/passage';
import type { BibleVerse } from '@shared/bible/translation';
import type { Result } from '@shared/bridge/contract';
import type { TranslationSource } from '@shared/timeline/slide';
import { cachedVerseSearch } from './verseSearchCache';

export interface ProvidedVerse extends BibleVerse {
  /** Licensed online text comes with the token that reports its use, and the time it was fetched. */
  fumsToken?: string;
  fetchedAt?: string;
}

/** Where the text of one kind of translation comes from. Both calls reject when the source fails. */
export interface TextProvider {
  passage(address: PassageAddress, code: string): Promise<ProvidedVerse[]>;
  search(query: string, code: string, limit: number): Promise<ProvidedVerse[]>;
}

function versesOf(reply: Result<{ verses: BibleVerse[] }>): BibleVerse[] {
  if (!reply.ok) throw new Error(reply.error);
  return reply.verses;
}

export const TEXT_PROVIDERS: Partial<Record<TranslationSource, TextProvider>> = {
  local: {
    passage: async ({ book, chapter, verseStart, verseEnd, endChapter }, version) =>
      versesOf(
        await window.appAPI.bible.getRange({ book, chapter, verseStart, verseEnd, endChapter, version }),
      ),
    search: (query, version, limit) =>
      cachedVerseSearch(`${version}:${limit}:${query}`, async () =>
        versesOf(await window.appAPI.bible.search({ query, version, limit })),
      ),
  },
};
