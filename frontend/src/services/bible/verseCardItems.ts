/*
 * Turns verse records into cards for the browser. One verse gives one card; two or more are led by
 * a group card whose children carry the text and details of each verse. The same helpers supply
 * ids and text details to cards and children, so the two agree.
 */
import { formatCitation, formatReference, type PassageAddress } from '@shared/bible/passage';
import type { BrowserCardItem } from '@/services/library/cardItems';
import { referenceOfVerses, type VerseRecord } from './bibleTextService';

/**
 * The translation is not part of the id, so one verse in two translations has the same id.
 */
const idOf = ({ book, chapter, verseStart }: VerseRecord) => `verse-${book}-${chapter}-${verseStart}`;

function textFactsOf({ text, translation, copyright, fumsToken, fetchedAt }: VerseRecord) {
  return {
    text,
    version: translation.code,
    copyright: copyright?.text,
    fums_token: fumsToken,
    fetched_at: fetchedAt,
  };
}

export function verseCardItem(verse: VerseRecord): BrowserCardItem {
  const { reference, text, translation } = verse;

  return {
    id: idOf(verse),
    kind: 'verse',
    title: reference,
    subtitle: text,
    reference,
    excerpt: text,
    meta: { ...textFactsOf(verse), versionLabel: translation.code, source: translation.source },
  };
}

/** What was asked for, as far as it was found. */
function titleOf(places: readonly PassageAddress[], verses: readonly VerseRecord[]): string {
  const [place] = places;
  if (!place || places.length > 1) return formatCitation(places);
  // A request without a start verse is titled by chapters, ending at the last one found: if
  // chapters 1 to 3 were asked for and the verses stop in 2, the title ends at 2.
  return place.verseStart === undefined
    ? formatReference({ ...place, endChapter: verses.at(-1)?.chapter })
    : referenceOfVerses(verses);
}

/** A card for each verse, led by one for the whole passage when there are several. */
export function passageCardItems(
  places: readonly PassageAddress[],
  verses: readonly VerseRecord[],
): BrowserCardItem[] {
  const [first, second] = verses;
  // One verse needs no group, and none gives an empty list.
  if (!first || !second) return verses.map(verseCardItem);

  const title = titleOf(places, verses);
  const id = `verse-group-${title}`;

  const children = verses.map((verse) => ({
    ...textFactsOf(verse),
    id: idOf(verse),
    ref: verse.reference,
    title: verse.reference,
    translationSource: verse.translation.source,
    metadata: { book: verse.book, chapter: verse.chapter, verse: verse.verseStart },
  }));

  // The version is read from the first verse and stands for the whole group.
  const passage: BrowserCardItem = {
    id,
    kind: 'verse-group',
    title,
    reference: title,
    slideCount: verses.length,
    meta: {
      version: first.translation.code,
      groupData: { id, type: 'GROUP', kind: 'SCRIPTURE', title, children, totalSlides: children.length },
    },
  };
  return [passage, ...verses.map(verseCardItem)];
}
