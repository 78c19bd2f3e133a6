/*
 * Turns typed text into one result for the search box, trying the readings in a fixed order: a
 * reference, then a book's full name, then a search for the words. Text that parses as a reference
 * does not go on to the later steps, even when its passage is not found. In that case the whole
 * chapter is fetched too, so that the message can say what is wrong. Failed fetches become results
 * with advice on what to do.
 */
import { resolveBook } from '@shared/bible/bookResolver';
import { type BibleBook, bookNamed } from '@shared/bible/books';
import { formatCitation, formatReference, type PassageAddress } from '@shared/bible/passage';
import { parseReference } from '@shared/bible/referenceParser';
import { countOf } from '@shared/utils/countOf';
import { useAccountStore } from '@/stores/account/accountStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { bibleTextService, type FetchError, type VerseRecord } from './bibleTextService';
import { inFigures, LAST_VERSE, withLastVerse } from './followingVerses';

export const WORD_SEARCH_LIMIT = 100;
const MAX_QUERY_LENGTH = 200;

/** What the text in the Bible tab's search box comes to. */
export type VerseSearchResult =
  | { kind: 'books' }
  | { kind: 'chapters'; book: BibleBook }
  /** Only the first of several citations is looked up; `leftOut` names the others. */
  | { kind: 'passage'; address: PassageAddress; verses: VerseRecord[]; leftOut?: string }
  /** `suggestions` are other texts worth trying. */
  | { kind: 'words'; verses: VerseRecord[]; suggestions: string[] }
  | { kind: 'nothing'; title: string; description?: string; suggestions: string[] }
  | { kind: 'failed'; description: string };

/** Reads the text as a reference, else as a book's name, else as words to look for. Never rejects. */
export async function searchVerses(typed: string, translation: string): Promise<VerseSearchResult> {
  const query = typed.trim();
  if (!query) return { kind: 'books' };
  // The length is taken after trimming, and exactly 200 characters are still searched.
  if (query.length > MAX_QUERY_LENGTH)
    return nothing('That is too long to search for', 'Try a reference or a few words.');

  const parsed = parseReference(inFigures(query));
  if (parsed.success) {
    const result = await lookUpPassage(parsed.reference, translation);
    // LAST_VERSE is a marker and not a real verse number, so it is taken off before the places are
    // named: "and 5ff" appears as Psalm 121:5.
    const others = parsed.reference.others.map((place) =>
      place.verseEnd === LAST_VERSE ? { ...place, verseEnd: undefined } : place,
    );
    // The other places are named only beside a passage that was found; a message is passed on
    // unchanged.
    return result.kind === 'passage' && others.length > 0
      ? { ...result, leftOut: formatCitation(others) }
      : result;
  }

  // A match on less than the full name does not open the book; it is kept for the suggestions
  // below.
  const match = resolveBook(query);
  // Quoted, "Mark" or "Numbers" is a word like any other.
  if (match.book?.name.toLowerCase() === query.toLowerCase()) return { kind: 'chapters', book: match.book };

  const found = await bibleTextService.searchBibleText(query, { translation, limit: WORD_SEARCH_LIMIT });
  if (!found.ok) return failure(found.error, translation);

  // Keeps everything from the first space before a digit, so for "Jon 3:16" the part " 3:16" is
  // put after a suggested John to give "John 3:16". Without such a part it is empty.
  const position = /\s\d.*$/.exec(query)?.[0] ?? '';
  const books = parsed.suggestions ?? (match.book ? [match.book.name] : match.suggestions);
  const suggestions = books.map((name) => name + position);

  if (found.verse.length > 0) return { kind: 'words', verses: found.verse, suggestions };
  return nothing(
    'No verses found',
    position ? `${parsed.error}.` : 'Try other words, or a reference.',
    suggestions,
  );
}

async function lookUpPassage(cited: PassageAddress, translation: string): Promise<VerseSearchResult> {
  // If no last verse can be settled, the end is dropped, so that the marker is not sent as a verse
  // number.
  const address = (await withLastVerse(cited, translation)) ?? { ...cited, verseEnd: undefined };
  const found = await bibleTextService.fetchPassageVerses(address, { translation });
  if (found.ok) return { kind: 'passage', address, verses: found.verse };
  // Only a missing verse is worth a closer look; with other errors the source itself did not
  // deliver.
  if (found.error.kind !== 'verse-not-found') return failure(found.error, translation);

  const { book, chapter } = address;
  const title = `There is no ${formatReference(address)}`;
  const whole = await bibleTextService.fetchPassageVerses({ book, chapter }, { translation });
  const chapters = bookNamed(book)?.chapters ?? 0;

  if (whole.ok) {
    const name = formatReference({ book, chapter });
    // A number below the chapter's highest must be a gap: in a chapter that runs to 20, a missing
    // verse 4 is left out by the translation, while 25 lies past the end.
    const isLeftOut =
      (address.verseStart ?? 0) < Math.max(...whole.verse.map(({ verseStart }) => verseStart));
    if (isLeftOut)
      return nothing(
        `${formatReference(address)} is not in this translation`,
        `${translation} leaves this verse out.`,
        [name],
      );
    return nothing(title, `${name} has ${countOf(whole.verse.length, 'verse')}.`, [name]);
  }
  // Here the chapter was not found either. John has 21 chapters, so John 25 gets the chapter
  // count, while John 5 is reported as missing from the translation.
  return chapter > chapters
    ? nothing(title, `${book} has ${countOf(chapters, 'chapter')}.`, [book])
    : nothing(title, `${translation} does not have this passage.`);
}

function nothing(title: string, description: string, suggestions: string[] = []): VerseSearchResult {
  return { kind: 'nothing', title, description, suggestions };
}

function failure({ kind }: FetchError, translation: string): VerseSearchResult {
  // These two kinds mean that an online source did not answer; the rest are put down to a
  // translation that is not on this computer.
  const isOnlineText = kind === 'network-error' || kind === 'online-unavailable';
  const description = isOnlineText
    ? `${whyUnreachable(translation)}, or choose a translation stored on this computer.`
    : `${translation} isn't available on this computer. Choose another translation.`;

  return { kind: 'failed', description };
}

/** What the operator can do about an online translation that did not answer. */
function whyUnreachable(translation: string): string {
  // The connection is checked first, since signing in or trying again would not help without it.
  // The texts have no full stop because failure adds the rest of the sentence.
  if (!useOnlineStatusStore.getState().isOnline) return 'Check your internet connection';
  return useAccountStore.getState().sessionIdTokenSentToMain
    ? `${translation} can't be reached right now. Try again in a minute`
    : `Sign in to use ${translation}`;
}
