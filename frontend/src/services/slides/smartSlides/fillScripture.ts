/*
 * Looks up the words of the verses that cards cite, with as few requests as neighbouring verses
 * allow. Citations are collected from all cards and grouped into readings, and each reading is
 * fetched once. The results go into a map keyed by the element object itself, from which the cards
 * are rebuilt in their old order. For that reason the elements must stay the same objects between
 * collecting and rebuilding.
 */
import type { PassageAddress } from '@shared/bible/passage';
import { parseReference } from '@shared/bible/referenceParser';
import { DEFAULT_BIBLE_CODE } from '@shared/bible/translation';
import type { SmartSlideCard } from '@shared/slides/deck';
import type { TextElement } from '@shared/slides/textElement';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import pLimit from 'p-limit';
import { bibleTextService, type VerseRecord } from '@/services/bible/bibleTextService';
import { joinVerseTexts } from '@/services/bible/verseText';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { cardOf, citesScripture } from './scriptureCards';

const FETCHES_AT_ONCE = 3;

/**
 * One cited element with the translation to read it in. The element is held by reference, because
 * it is also the key under which its result is found again.
 */
interface Citation {
  element: TextElement;
  translation: string;
  /** Null for what is no verse, such as a whole chapter, which no slide could hold. */
  place: PassageAddress | null;
}

/**
 * Gives each cited verse its words, in the translation wanted for its slide or else in the church's. A verse that its
 * translation leaves out loses its slide. Where words cannot be had now, the slide keeps those it has, or says that they
 * are missing.
 */
export async function fillScripture(
  cards: readonly SmartSlideCard[],
  translations: Readonly<Record<string, string>> = {},
): Promise<SmartSlideCard[]> {
  const { selectedVersion } = useUnifiedStore.getState().bible;
  const house = bibleTextService.getTranslation(selectedVersion)?.code ?? DEFAULT_BIBLE_CODE;

  // A translation is chosen per card id, so citations on the same card share one; a card without a
  // choice takes the house translation.
  const citations = cards.flatMap((card) =>
    card.elements.filter(citesScripture).map(
      (element): Citation => ({
        element,
        translation: translations[card.id] ?? house,
        place: placeOf(element),
      }),
    ),
  );
  const limit = pLimit(FETCHES_AT_ONCE);
  const readings = await Promise.all(
    readingsOf(citations).map((reading) => limit(() => fillReading(reading))),
  );
  const filled = new Map(readings.flat());

  return cards.flatMap((card) => {
    if (!card.elements.some(citesScripture)) return card;

    // A null result means that the translation leaves the verse out, and the empty array removes
    // the element from its card.
    const elements = card.elements.flatMap((element) =>
      citesScripture(element) ? (filled.get(element) ?? []) : element,
    );
    // Only the two counts are taken from this temporary card. The real card keeps its id, so
    // translations chosen by id still find it on a later run.
    const { wordCount, suggestedDuration } = cardOf(elements);
    // A card that has lost its last element goes too, while one with other words stays.
    return elements.length > 0 ? { ...card, elements, wordCount, suggestedDuration } : [];
  });
}

/**
 * A reference that cannot be parsed, or that names no verse, gives null and is never fetched.
 */
function placeOf({ reference = '' }: TextElement): PassageAddress | null {
  const parsed = parseReference(reference);
  return parsed.success && parsed.reference.verseStart !== undefined ? parsed.reference : null;
}

const isSingleVerse = ({ place }: Citation) => place !== null && !place.verseEnd && !place.endChapter;

/** Verses that follow one another in the Bible are one reading, which takes one request. */
function readingsOf(citations: readonly Citation[]): Citation[][] {
  // Only verses of the same translation, book and chapter can share a request, so these three make
  // up the key.
  const chapters = Map.groupBy(
    citations.filter(isSingleVerse),
    ({ translation, place }) => `${translation}|${place?.book}|${place?.chapter}`,
  );
  const verseOf = ({ place }: Citation) => place?.verseStart ?? 0;

  const readings = citations.filter((citation) => !isSingleVerse(citation)).map((citation) => [citation]);
  for (const chapter of chapters.values()) {
    const verses = chapter.toSorted((a, b) => verseOf(a) - verseOf(b));
    // Finds the indexes at which a new reading begins. Verses 16, 17, 18 and 20 give 0 and 3,
    // hence the readings 16 to 18 and 20. A repeated verse does not break the run, because its
    // number is not above the previous one plus one.
    const starts = verses.flatMap((citation, index) => {
      const before = verses[index - 1];
      return before && verseOf(citation) <= verseOf(before) + 1 ? [] : index;
    });
    // Each reading ends where the next begins; the last start has no successor, and slice with
    // undefined runs to the end.
    readings.push(...starts.map((start, index) => verses.slice(start, starts[index + 1])));
  }
  return readings;
}

/** Answers what becomes of each element of the reading: null for one that its translation leaves out. */
async function fillReading(reading: Citation[]): Promise<[TextElement, TextElement | null][]> {
  const [first] = reading;
  // An element without a place is alone in its reading, since only single verses are grouped.
  if (!first?.place) return reading.map(({ element }) => [element, asMention(element)]);

  const { translation, place } = first;
  const last = reading.at(-1)?.place?.verseStart;
  // A reading of several verses is asked for as a range from its first verse to its last; a lone
  // citation goes out as it stands, with any range of its own.
  const result = await bibleTextService.fetchPassageVerses(
    reading.length > 1 ? { ...place, verseEnd: last } : place,
    { translation },
  );

  return reading.map((citation) => {
    const { element } = citation;
    if (!result.ok) return [element, withoutWords(element, translation)];

    // The answer covers the whole reading, so a single verse picks out its own number. A cited
    // range takes all that came back.
    const verses = isSingleVerse(citation)
      ? result.verse.filter(({ verseStart }) => verseStart === citation.place?.verseStart)
      : result.verse;
    return [element, withWords(element, verses)];
  });
}

/** It shows what it cites. */
function asMention(element: TextElement): TextElement {
  return { ...element, text: element.text.trim() || (element.reference ?? ''), needsLookup: false };
}

function withoutWords(element: TextElement, version: string): TextElement {
  // Words that the element already has are better than none, so a failed request leaves them and
  // their version alone.
  if (element.text.trim()) return { ...element, needsLookup: false };

  const translationSource = bibleTextService.getTranslation(version)?.source ?? 'local';
  return { ...element, text: '', needsLookup: false, version, translationSource, textOmitted: true };
}

function withWords(element: TextElement, verses: readonly VerseRecord[]): TextElement | null {
  const [first] = verses;
  if (!first) return null;

  // The fields set to undefined are dropped from the result, which clears the user's wording and
  // the omission mark of an earlier text along with that text.
  return withoutUndefined({
    ...element,
    text: joinVerseTexts(verses),
    userText: undefined,
    hasUserEmphasisEdits: undefined,
    textOmitted: undefined,
    needsLookup: false,
    version: first.translation.code,
    translationSource: first.translation.source,
    copyright: first.copyright,
    fumsToken: first.fumsToken,
    fetchedAt: first.fetchedAt,
  });
}
