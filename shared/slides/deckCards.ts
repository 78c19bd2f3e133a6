/*
 * Turns the sections of a stored deck into cards for editing. A section's valid stored elements
 * are used as they are; without any, the card is built from its plain title and text. A deck
 * without slides becomes a single card under the deck's own id.
 */
import type { PlainTextSlideData, SlideSection, SmartSlideCard } from './deck';
import { countWords, validElements, withoutTitleLine, wordCountOf } from './elements';
import type { TextElement } from './textElement';

/** A stored deck in the form in which it is edited. */
export function deckSlideCards(
  deck: Pick<PlainTextSlideData, 'id' | 'title' | 'content' | 'slides'>,
): SmartSlideCard[] {
  return deck.slides?.length
    ? deck.slides.map(sectionCard)
    : [{ id: deck.id, order: 0, ...fromPlainTexts(deck.title, deck.content ?? '') }];
}

export function sectionCard(section: SlideSection, order: number): SmartSlideCard {
  const { title, muted, mutedReason, metadata = {} } = section;
  const elements = validElements(metadata.elements);

  // The title becomes an element of its own, so a first line that repeats it is cut from the text.
  const words =
    elements.length > 0
      ? {
          elements,
          wordCount: wordCountOf(elements),
          primaryType: metadata.primaryType ?? elements[0]?.type,
          sectionTitle: metadata.sectionTitle,
        }
      : fromPlainTexts(title, withoutTitleLine(section.text || section.body || '', title));

  // A section without an id at index 2 becomes "section-2", so that id depends on its position.
  return { id: section.id || `section-${order}`, order, ...words, ...(muted && { muted, mutedReason }) };
}

function fromPlainTexts(title: string | undefined, text: string) {
  const elements: TextElement[] = [];
  if (title) elements.push({ type: 'title', text: title });
  if (text) elements.push({ type: 'sub_point', text });

  return { elements, wordCount: countWords(text), primaryType: elements.at(-1)?.type };
}
