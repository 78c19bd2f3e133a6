import type { SlideSection, SmartSlideCard } from '@shared/slides/deck';
import { type DeckLayout, deckLayoutOf, LEADING_TYPES } from '@shared/slides/deckLayouts';
import { validElements, wordCountOf } from '@shared/slides/elements';
import type { TextElement, TextElementType } from '@shared/slides/textElement';
import type { SlideV3 } from '@shared/timeline/slide';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { extractSlideTextParts } from '@/services/timeline/content/textParts';
import { toSection } from '../deckSections';
import { sectionToAuthoredSlide } from '../deckTimelineSlides';
import { type BoxRole, boxRoleOf, comparable } from './boxRoles';

/** What a deck slide says, in the form in which it is edited. */
export type SlideWords = Pick<SmartSlideCard, 'elements' | 'primaryType' | 'sectionTitle'>;

/** The element that a box gets when it has none yet. */
export const ELEMENT_OF_BOX: Record<BoxRole, TextElementType> = {
  'slide-title': 'title',
  'slide-subtitle': 'subtitle',
  'slide-body': 'sub_point',
  'slide-quote': 'quote',
  'passage-text': 'scripture',
  'passage-address': 'scripture',
};

/** The slide's stored elements, or else elements for everything that it says. */
export function rebuildDeckSlide(slide: SlideV3): SlideWords {
  const { elements, sectionTitle, primaryType = LEADING_TYPES[deckLayoutOf(slide)] } = slide.metadata ?? {};
  const stored = validElements(elements);
  return { elements: stored.length > 0 ? stored : elementsOfFields(slide), primaryType, sectionTitle };
}

function elementsOfFields(slide: SlideV3): TextElement[] {
  const elements: TextElement[] = [];

  for (const { role, text } of slide.payload?.fields ?? []) {
    const box = boxRoleOf(role);
    if (!box) throw new Error(`Slide editor: a "${role}" box cannot be rebuilt on a deck slide.`);
    if (box !== 'passage-address') elements.push({ type: ELEMENT_OF_BOX[box], text });
  }

  // The payload holds only what the layout shows, and the other words must outlive an edit too.
  const { title, subtitle, quote, body, reference, version } = extractSlideTextParts(slide, {
    keepEmphasis: true,
  });
  const unshown = [
    ['title', title],
    ['subtitle', subtitle],
    ['quote', quote],
    ['sub_point', body],
  ] as const;
  for (const [type, text = ''] of unshown) {
    const said = comparable(elements.map((element) => element.text).join(' '));
    const isNew = !said.includes(comparable(text)) && !elements.some((element) => element.type === type);
    if (isNew) elements.push({ type, text });
  }

  if (!reference) return elements;
  const passage = elements.find(({ type }) => type === 'scripture');
  const cited: TextElement = withoutUndefined({
    type: 'scripture',
    text: passage?.text ?? '',
    reference,
    version,
  });
  return [...elements.filter((element) => element !== passage), cited];
}

export function slideOfSection(section: SlideSection): SlideV3 {
  return sectionToAuthoredSlide(section, 0, { presetId: '' });
}

/** The section with other words, in the given layout. */
export function rewordSection(section: SlideSection, words: SlideWords, layout?: DeckLayout): SlideSection {
  const { id, muted, mutedReason } = section;
  const card = { id, muted, mutedReason, order: 0, wordCount: wordCountOf(words.elements), ...words };
  return toSection(card, section, layout);
}

export function inLayout(words: SlideWords, layout: DeckLayout): SlideWords {
  return { ...words, primaryType: LEADING_TYPES[layout] };
}

/** What to change on a timeline slide so that it shows these words in this layout. */
export function slideChangesFromElements(
  slide: SlideV3,
  words: SlideWords,
  layout: DeckLayout,
): Partial<SlideV3> {
  // These copies of the slide's old fields would come back over the new ones when the service is read again.
  const { layout: _layout, resolvedTitle: _title, variantSlot: _slot, ...kept } = slide.metadata ?? {};
  const built = slideOfSection(rewordSection({ id: slide.id, text: '', metadata: kept }, words, layout));
  const { kind, payload, content, title, resolvedTitle, subtitle, ref, version } = built;

  return {
    kind,
    layout,
    payload,
    content,
    title,
    resolvedTitle,
    subtitle,
    ref,
    version,
    quote: undefined,
    variantSlot: undefined,
    metadata: withoutUndefined({ ...built.metadata, sectionId: kept.sectionId }),
  };
}

export function layoutChanges(slide: SlideV3, layout: DeckLayout): Partial<SlideV3> {
  return slideChangesFromElements(slide, inLayout(rebuildDeckSlide(slide), layout), layout);
}
