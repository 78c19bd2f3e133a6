/*
 * Builds cards and rearranges them so that cited verses stand on slides of their own. Citations
 * are expanded into places, compared by a normalised reference, and wrapped in new cards behind
 * the words of the slide that cited them. No verse texts are fetched here; expanded verses leave
 * with empty text.
 */
import { formatReference, type PassageAddress } from '@shared/bible/passage';
import { parseReference } from '@shared/bible/referenceParser';
import type { SmartSlideCard } from '@shared/slides/deck';
import { primaryTypeOf, suggestedDurationOf, wordCountOf } from '@shared/slides/elements';
import type { TextElement } from '@shared/slides/textElement';

/** A longer passage stays one element. */
const MAX_VERSES_APART = 50;

export const citesScripture = ({ type, reference }: TextElement) =>
  type === 'scripture' && Boolean(reference?.trim());

/**
 * Values in the given card win over the computed ones, except for the elements, which come last.
 */
export function cardOf(elements: TextElement[], card: Partial<SmartSlideCard> = {}): SmartSlideCard {
  const wordCount = wordCountOf(elements);
  return {
    id: crypto.randomUUID(),
    order: 0,
    wordCount,
    suggestedDuration: suggestedDurationOf(wordCount),
    primaryType: primaryTypeOf(elements),
    ...card,
    elements,
  };
}

/** Gives each verse a slide of its own, after the slide that cites it, and shows none twice. Hidden slides come last. */
export function normalizeScriptureCards(cards: readonly SmartSlideCard[]): SmartSlideCard[] {
  // Shared by all shown cards: if one cites John 3:16-18 and a later one John 3:17; 20, the later
  // one yields only verse 20.
  const seen = new Set<string>();
  const isNew = (element: TextElement) => {
    const key = keyOf(element);
    const isFirst = !seen.has(key);
    seen.add(key);
    return isFirst;
  };

  // Hidden cards are not split, and their verses do not count as seen.
  const shown = cards.filter(({ muted }) => !muted);
  const split = shown.flatMap((card) => {
    const verses = card.elements.filter(citesScripture);
    if (verses.length === 0) return card;

    const authored = card.elements.filter((element) => !citesScripture(element));
    const { id, order, sectionTitle } = card;
    // The authored words keep the card's id and order, while each verse gets a fresh id. A card
    // whose verses were all seen before, and which has no other words, disappears.
    return [
      ...(authored.length > 0 ? [cardOf(authored, { id, order, sectionTitle })] : []),
      ...verses
        .flatMap(expandCitation)
        .filter(isNew)
        .map((verse) => cardOf([verse], { sectionTitle })),
    ];
  });
  return [...split, ...cards.filter(({ muted }) => muted)].map((card, index) => ({
    ...card,
    order: index + 1,
  }));
}

/**
 * Different spellings of one place share a key once parsed; what cannot be parsed is compared by
 * its trimmed, lower-case text.
 */
function keyOf({ reference = '' }: TextElement): string {
  const parsed = parseReference(reference);
  return parsed.success ? formatReference(parsed.reference) : reference.trim().toLowerCase();
}

/** Each place that is cited, and a passage within one chapter verse by verse. */
function expandCitation(element: TextElement): TextElement[] {
  const parsed = parseReference(element.reference ?? '');
  if (!parsed.success) return [element];

  const places = [parsed.reference, ...parsed.reference.others].flatMap(versesOf);
  // A single place keeps its element and text. With several places the text belongs to the whole
  // citation, so no single verse may inherit it.
  return places.length === 1
    ? [element]
    : places.map((place) => ({ ...element, reference: formatReference(place), text: '' }));
}

function versesOf(place: PassageAddress): PassageAddress[] {
  const { book, chapter, verseStart, verseEnd, endChapter = chapter } = place;
  // A passage that crosses into another chapter stays whole, because its verses cannot be counted
  // from the two numbers alone.
  if (verseStart === undefined || verseEnd === undefined || endChapter !== chapter) return [place];

  // Both ends count: verses 16 to 18 make 3.
  const count = verseEnd - verseStart + 1;
  if (count > MAX_VERSES_APART) return [place];
  return Array.from({ length: count }, (_, index) => ({ book, chapter, verseStart: verseStart + index }));
}
