import type { PlainTextSlideData, SlideSection, SmartSlideCard } from '@shared/slides/deck';
import { deckSlideCards, sectionCard } from '@shared/slides/deckCards';
import type { DeckLayout } from '@shared/slides/deckLayouts';
import { sectionRoleOf, suggestedDurationOf } from '@shared/slides/elements';
import { slideTemplate, templateKindOf } from '@shared/slides/templates';
import type { SlideMetadata } from '@shared/timeline/slide';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { contentDocumentFromElements } from '@/services/timeline/content/contentDocument';
import { payloadFromContentDocument } from '@/services/timeline/content/documentPayload';

/** An old deck has text and no sections. It counts as one section, which bears the deck's id. */
export function sectionsOfDeck(deck: PlainTextSlideData): SlideSection[] {
  return deck.slides?.length
    ? deck.slides.map((section, order) => (section.id ? section : { ...section, id: `section-${order}` }))
    : toLibraryDeckSlides(deckSlideCards(deck));
}

/** The stored form of cards. Each keeps the other metadata of the section that it was made from. */
export function toLibraryDeckSlides(
  cards: readonly SmartSlideCard[],
  existingSections: readonly SlideSection[] = [],
): SlideSection[] {
  const cardIds = new Set(cards.map((card) => card.id));

  return cards.map((card, position) => {
    const inItsPlace = existingSections[position];
    const own = existingSections.find((section) => section.id === card.id);
    return toSection(card, own ?? (inItsPlace && !cardIds.has(inItsPlace.id) ? inItsPlace : undefined));
  });
}

/** Without a `layout`, the slide gets the one that suits its elements. */
export function toSection(card: SmartSlideCard, existing?: SlideSection, layout?: DeckLayout): SlideSection {
  const { elements, sectionTitle, muted, mutedReason } = card;
  const id = card.id || existing?.id || crypto.randomUUID();
  const primaryType = card.primaryType ?? elements[0]?.type ?? 'body';

  const derived = contentDocumentFromElements({ id, elements, primaryType, sectionTitle });
  const document = layout ? { ...derived, layoutIntent: layout } : derived;
  const {
    primaryText,
    title,
    subtitle,
    body = '',
    quote,
    reference,
    version,
    sourceKind,
    layoutIntent,
  } = document;

  const metadata: SlideMetadata = withoutUndefined({
    ...existing?.metadata,
    elements,
    primaryType,
    sectionTitle,
    subtitle,
    body,
    quote,
    reference,
    version,
    contentDocument: document,
    sourceKind,
    layoutIntent,
  });
  metadata.payload = payloadFromContentDocument({ id, kind: 'slide', content: primaryText, title, metadata });

  return withoutUndefined({
    id,
    text: primaryText,
    role: sectionRoleOf(primaryType),
    ...(muted && { muted, mutedReason }),
    title,
    subtitle,
    body,
    quote,
    speakerNotes: existing?.speakerNotes,
    duration: suggestedDurationOf(card.wordCount),
    metadata,
  });
}

/** Adds an empty slide shaped like the one before it: at the start for null, at the end for an unknown id. */
export function insertDeckSlideAfter(
  sections: readonly SlideSection[],
  afterId: string | null,
  newId: string,
): SlideSection[] {
  const position =
    afterId === null ? 0 : sections.findIndex((section) => section.id === afterId) + 1 || sections.length;
  const before = sections[position - 1];
  const template = slideTemplate(templateKindOf(before && sectionCard(before, position - 1).primaryType));

  return sections.toSpliced(
    position,
    0,
    toSection({ id: newId, order: position + 1, wordCount: 0, ...template }),
  );
}
