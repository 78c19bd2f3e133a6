/*
 * Turns sermon notes into a deck of cards, and stores such a deck in the library. The designer's
 * reply uses snake_case names, so its slides and elements are first mapped to the app's own shape.
 * The cards are then normalised and given their verse texts. Designing saves nothing by itself:
 * the caller passes the deck on to be stored.
 */
import type { DesignedElement, DesignedSlide } from '@cloud/slideDesigner';
import { deckSummary, type PlainTextSlideData, type SmartSlideCard } from '@shared/slides/deck';
import type { TextElement } from '@shared/slides/textElement';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { toLibraryDeckSlides } from '../deckSections';
import { fillScripture } from './fillScripture';
import { cardOf, normalizeScriptureCards } from './scriptureCards';

const DEFAULT_TITLE = 'Sermon notes';

export interface DesignedDeck {
  title: string;
  slides: SmartSlideCard[];
}

/** Has slides made of sermon notes, with the words of their verses. Rejects with the designer's own message. */
export async function designDeck(sermonNotes: string): Promise<DesignedDeck> {
  const reply = await window.aiAPI.designSlides({ sermonNotes, supportsMutedSlides: true });
  if (!reply.success) throw new Error(reply.error ?? 'Failed to design slides');

  // The order matters: normalising splits passages into single verses and empties their texts, and
  // the lookup then fills the elements that came out of that split.
  return {
    title: reply.group_title?.trim() || DEFAULT_TITLE,
    slides: await fillScripture(normalizeScriptureCards(reply.slides.map(toCard))),
  };
}

/** Puts the deck into the library. */
export async function saveDesignedDeck({ title, slides: cards }: DesignedDeck): Promise<PlainTextSlideData> {
  const slides = toLibraryDeckSlides(cards);
  const deck: PlainTextSlideData = {
    id: SlideLibraryClient.generateId(),
    title,
    slides,
    content: deckSummary(slides),
    metadata: { tags: ['sermon', 'ai-generated'], splitPattern: 'custom' },
  };

  // A save that fails rejects here, so a returned deck is one whose save has resolved.
  await SlideLibraryClient.save(deck);
  return deck;
}

function toCard({ elements, word_count, suggested_duration, ...slide }: DesignedSlide): SmartSlideCard {
  // These values override the ones that cardOf works out from the elements. Absent ones are
  // stripped first, since an explicit undefined would wipe out the computed word count, duration
  // or type.
  return cardOf(
    elements.map(toElement),
    withoutUndefined({
      wordCount: word_count,
      suggestedDuration: suggested_duration,
      primaryType: slide.primary_type,
      sectionTitle: slide.section_title,
      ...(slide.muted && { muted: true, mutedReason: slide.muted_reason }),
    }),
  );
}

function toElement({ type, text, reference, author, term, ...element }: DesignedElement): TextElement {
  return withoutUndefined({
    ...{ type, text, reference, author, term },
    pointNumber: element.point_number,
    needsLookup: element.needs_lookup,
    preferredTranslation: element.preferred_translation,
  });
}
