import type { CopyrightInfo } from '@shared/bible/copyrightInfo';
import { formatCitation, formatReference, type PassageAddress } from '@shared/bible/passage';
import { parseReference } from '@shared/bible/referenceParser';
import { withLookAlikeStars } from '@shared/presets/emphasis';
import type { TranslationSource } from '@shared/timeline/slide';
import { getTranslation, type Translation, useBibleStore } from '@/stores/bible/bibleStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { whenTranslationListed } from './bibleCatalogRefresh';
import { type ProvidedVerse, TEXT_PROVIDERS, type TextProvider } from './textProviders';

const DEFAULT_SEARCH_LIMIT = 50;

export interface VerseRecord {
  book: string;
  chapter: number;
  verseStart: number;
  reference: string;
  text: string;
  translation: { code: string; source: TranslationSource };
  copyright?: CopyrightInfo;
  fumsToken?: string;
  fetchedAt?: string;
}

export interface FetchError {
  /** "online-unavailable" for a translation that is not on this computer, while the online ones are not known. */
  kind:
    | 'reference-unparseable'
    | 'translation-not-available'
    | 'verse-not-found'
    | 'network-error'
    | 'online-unavailable';
  cause?: unknown;
}

export type FetchResult<Verse> = { ok: true; verse: Verse } | { ok: false; error: FetchError };

interface FetchOptions {
  /** The selected translation when left out. */
  translation?: string;
  /** The oldest copy of online text that will do. */
  maxAgeMs?: number;
}

/** A text may cite several places of one book. */
type Reference = string | PassageAddress;

/** Bible text for the page, whatever its source. Ordinary failures are answered, never thrown. */
export const bibleTextService = {
  getTranslation,

  /** Each verse of a passage, in order; never an empty list. */
  async fetchPassageVerses(
    reference: Reference,
    options: FetchOptions = {},
  ): Promise<FetchResult<VerseRecord[]>> {
    const places = placesOf(reference);
    if (places.length === 0) return failure('reference-unparseable');

    const result = await read(options, async (provider, translation) => {
      const passages = places.map((place) => provider.passage(place, translation, options.maxAgeMs));
      return (await Promise.all(passages)).flat();
    });
    return result.ok && result.verse.length === 0 ? failure('verse-not-found') : result;
  },

  /** A verse, or a passage as one record with its texts joined. */
  async fetchVerse(reference: Reference, options: FetchOptions = {}): Promise<FetchResult<VerseRecord>> {
    const result = await bibleTextService.fetchPassageVerses(reference, options);
    if (!result.ok) return result;

    const [first] = result.verse;
    if (!first) return failure('verse-not-found');

    const text = result.verse.map((verse) => verse.text).join(' ');
    const places = placesOf(reference);
    const found = places.length > 1 ? formatCitation(places) : referenceOfVerses(result.verse);
    return { ok: true, verse: { ...first, text, reference: found } };
  },

  searchBibleText(
    query: string,
    options: FetchOptions & { limit?: number } = {},
  ): Promise<FetchResult<VerseRecord[]>> {
    return read(options, (provider, translation) =>
      provider.search(query, translation, options.limit ?? DEFAULT_SEARCH_LIMIT),
    );
  },
};

/** The citation of the verses that were really found, which may be fewer than were asked for. */
export function referenceOfVerses(verses: readonly VerseRecord[]): string {
  const first = verses[0];
  const last = verses.at(-1);
  if (!first || !last) return '';

  const { book, chapter, verseStart } = first;
  return formatReference({ book, chapter, verseStart, endChapter: last.chapter, verseEnd: last.verseStart });
}

function failure(kind: FetchError['kind'], cause?: unknown): FetchResult<never> {
  return { ok: false, error: { kind, cause } };
}

function placesOf(reference: Reference): PassageAddress[] {
  if (typeof reference !== 'string') return [reference];
  const parsed = parseReference(reference);
  return parsed.success ? [parsed.reference, ...parsed.reference.others] : [];
}

async function read(
  options: FetchOptions,
  ask: (provider: TextProvider, translation: Translation) => Promise<ProvidedVerse[]>,
): Promise<FetchResult<VerseRecord[]>> {
  const wanted = () => options.translation || useUnifiedStore.getState().bible.selectedVersion;
  if (!getTranslation(wanted())) await whenTranslationListed(wanted());

  const translation = getTranslation(wanted());
  if (!translation) {
    const isOnlineKnown = useBibleStore.getState().onlineStatus === 'ready';
    return failure(isOnlineKnown ? 'translation-not-available' : 'online-unavailable');
  }

  try {
    const verses = await ask(TEXT_PROVIDERS[translation.source], translation);
    const records = verses.map((verse) => toRecord(verse, translation));
    // A translation that leaves a verse out may still count it.
    return { ok: true, verse: records.filter(({ text }) => text.trim()) };
  } catch (cause) {
    return failure(translation.source === 'online' ? 'network-error' : 'translation-not-available', cause);
  }
}

function toRecord(
  { book, chapter, verse, text, fumsToken, fetchedAt }: ProvidedVerse,
  translation: Translation,
): VerseRecord {
  const { code, source, copyright, capabilities } = translation;

  return {
    book,
    chapter,
    verseStart: verse,
    reference: formatReference({ book, chapter, verseStart: verse }),
    text: withLookAlikeStars(text),
    translation: { code, source },
    copyright: copyright
      ? { text: copyright, required: capabilities.requiresAttribution, abbreviation: code }
      : undefined,
    fumsToken,
    fetchedAt,
  };
}
