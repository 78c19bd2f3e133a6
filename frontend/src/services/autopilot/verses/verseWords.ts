import { bibleTextService, type FetchError, type VerseRecord } from '@/services/bible/bibleTextService';
import { notify } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';
import {
  creditedWords,
  type HeardReference,
  type VerseWords,
  verseKeyOf,
} from '@/utils/autopilot/verses/verseHistory';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('HeardVerses');

/** Verses that translations of the critical text leave out. */
const OFTEN_OMITTED = new Set(
  [
    'Matthew 17:21, Matthew 18:11, Matthew 23:14, Mark 7:16, Mark 9:44, Mark 9:46, Mark 11:26, Mark 15:28',
    'Luke 17:36, Luke 23:17, John 5:4, Acts 8:37, Acts 15:34, Acts 24:7, Acts 28:29, Romans 16:24',
  ].flatMap((references) => references.split(', ')),
);

export function wordsOf({ text, translation, copyright, fumsToken, fetchedAt }: VerseRecord): VerseWords {
  return {
    text: text.trim(),
    version: translation.code,
    versionLabel: translation.code,
    copyright: copyright?.text,
    translationSource: translation.source,
    fumsToken,
    fetchedAt,
  };
}

/** The verse in one translation. Null when that has no words for it. */
async function readVerse(
  reference: string,
  translation: string | undefined,
): Promise<{ words: VerseWords | null; error?: FetchError['kind'] }> {
  const result = await bibleTextService.fetchVerse(reference, { translation });
  if (!result.ok) return { words: null, error: result.error.kind };

  const words = wordsOf(result.verse);
  return { words: words.text ? words : null };
}

/**
 * A verse that was heard, in the selected translation. Without its words, the reference alone is shown; null when not
 * even that should be, because the translation leaves the verse out or cannot be reached.
 */
export async function findHeardWords(reference: HeardReference): Promise<VerseWords | null> {
  const citation = verseKeyOf(reference);
  const selected = useUnifiedStore.getState().bible.selectedVersion;
  const { words, error } = await readVerse(citation, selected);
  if (words) return words;

  if (OFTEN_OMITTED.has(verseKeyOf({ ...reference, verseEnd: undefined }))) {
    notify.info(`${citation} is not in this translation`, {
      id: `verse-omitted-${citation}`,
      // After the show, nobody wonders any more why the screens did not follow.
      critical: true,
      description:
        'This translation follows the critical text and does not include this verse. Nothing was sent to the screen.',
    });
    return null;
  }

  const translation = bibleTextService.getTranslation(selected);
  const isReachable = translation ? translation.source === 'local' : !selected;
  logger.warn('A heard verse has no text in the selected translation', { error, isReachable });
  if (isReachable) return { text: citation };

  // One that doesn't exist was misheard, and nobody misses it.
  if (error && error !== 'verse-not-found') {
    notify.info(`${citation} is not available right now`, {
      id: 'heard-verse-unavailable',
      critical: true,
      description: `${selected} can't be reached. Nothing was sent to the screen.`,
    });
  }
  return null;
}

/** A verse of the history, in the translation that it had. What was stored of it stands in for words that are gone. */
export async function findStoredWords(reference: string, stored: VerseWords): Promise<VerseWords> {
  const { words } = await readVerse(reference, stored.version);
  return words ?? creditedWords(stored);
}
