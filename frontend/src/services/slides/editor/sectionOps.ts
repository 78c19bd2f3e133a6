import type { SlideSection } from '@shared/slides/deck';
import { deckLayoutOf } from '@shared/slides/deckLayouts';
import { isFilledScripture, primaryTypeOf } from '@shared/slides/elements';
import type { TextElement } from '@shared/slides/textElement';
import { insertDeckSlideAfter } from '../deckSections';
import { isOfSameSection, type SlideDeckOp } from './deckOps';
import type { SlideCard } from './deckView';
import { applyRoleText, boxTextOf } from './roleText';
import { inLayout, rebuildDeckSlide, rewordSection, slideOfSection } from './slideElements';

interface SectionOpContext {
  sections: readonly SlideSection[];
  cards: readonly SlideCard[];
  card: SlideCard;
  /** The id for a section that the operation makes. */
  newSectionId: string;
  /** The library could not save the last edit of this section, and so lags behind the service. */
  isBehind?: boolean;
}

/** The sections of the library deck after an operation; null when it leaves them as they are. */
export function planSections(op: SlideDeckOp, context: SectionOpContext): SlideSection[] | null {
  const { sections, cards, card, newSectionId, isBehind } = context;

  if (op.type === 'add') {
    // The library's deck has become another one, such as the next week's notices.
    if (!cards.some(({ sectionId }) => sectionId)) return null;
    const above = cards.slice(0, cards.indexOf(card) + 1).findLast(({ sectionId }) => sectionId);
    return insertDeckSlideAfter(sections, above?.sectionId ?? null, newSectionId);
  }

  const at = sections.findIndex(({ id }) => id === card.sectionId);
  const section = sections[at];
  if (!section) return null;

  const built = slideOfSection(section);
  const words = rebuildDeckSlide(built);
  const replaced = (...replacements: SlideSection[]) => sections.toSpliced(at, 1, ...replacements);
  const reduced = (elements: TextElement[]) =>
    rewordSection(section, { ...words, elements, primaryType: primaryTypeOf(elements) });

  switch (op.type) {
    case 'duplicate': {
      const copy = card.sharedSection ? reduced(elementsOfCard(card, words.elements)) : section;
      return replaced(section, { ...copy, id: newSectionId });
    }
    case 'delete': {
      if (!card.sharedSection) return replaced();

      const own = elementsOfCard(card, words.elements);
      return replaced(reduced(words.elements.filter((element) => !own.includes(element))));
    }
    case 'move':
      return moved(section, op.beforeKey, context);
    case 'setHidden': {
      const { muted: _muted, mutedReason: _reason, ...shown } = section;
      return card.hidden === op.hidden ? null : replaced(op.hidden ? { ...section, muted: true } : shown);
    }
    case 'setLayout':
      return built.layout === op.layout
        ? null
        : replaced(rewordSection(section, inLayout(words, op.layout), op.layout));
    case 'setText': {
      const layout = deckLayoutOf(card.slide);
      // What was corrected in the library since the deck was placed is not written over from the service.
      const said = boxTextOf(op.role, rebuildDeckSlide(card.slide), layout);
      if (!isBehind && applyRoleText(op.role, said, words, layout)) return null;

      const edited = applyRoleText(op.role, op.text, words, layout);
      return edited && replaced(rewordSection(section, edited, deckLayoutOf(built)));
    }
  }
}

/** A section builds one slide for its own words, and one for each verse that was looked up. */
function elementsOfCard({ slide, locked }: SlideCard, elements: readonly TextElement[]): TextElement[] {
  if (!locked) return elements.filter((element) => !isFilledScripture(element));

  const verses = elements.filter(
    (element) => isFilledScripture(element) && element.reference?.trim() === slide.ref,
  );
  const verse = verses.find(({ version }) => version === slide.version) ?? verses[0];
  return verse ? [verse] : [];
}

function moved(section: SlideSection, beforeKey: string | null, { sections, cards, card }: SectionOpContext) {
  const dropPoint = beforeKey === null ? cards.length : cards.findIndex(({ key }) => key === beforeKey);
  const beforeId = cards
    .slice(dropPoint)
    .find((other) => other.sectionId && !isOfSameSection(other, card))?.sectionId;

  const others = sections.filter((other) => other !== section);
  const to = beforeId ? others.findIndex(({ id }) => id === beforeId) : others.length;
  return sections[to] === section ? null : others.toSpliced(to, 0, section);
}
