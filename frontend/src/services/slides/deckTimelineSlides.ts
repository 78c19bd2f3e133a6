/*
 * Turns a library deck into the slides that go on the timeline, and into the entry that the Slides
 * browser lists. Each section that is not muted yields one slide for its own words, then one for
 * each looked-up verse. The running count of slides is handed from section to section, so
 * `slideIndex` has no gaps across the deck. Slides made from one section share its `sectionId`,
 * which leads back to it.
 */
import { parseReference } from '@shared/bible/referenceParser';
import type { PlainTextSlideData, SlideSection } from '@shared/slides/deck';
import { isFilledScripture, primaryTypeOf, validElements, wordCountOf } from '@shared/slides/elements';
import type { TextElement } from '@shared/slides/textElement';
import type { SlideV3 } from '@shared/timeline/slide';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { toContentDocument } from '@/services/timeline/content/contentDocument';
import { payloadFromContentDocument } from '@/services/timeline/content/documentPayload';
import { extractSlideTextParts, stripWellFormedEmphasis } from '@/services/timeline/content/textParts';
import { presetIdToStore } from '@/stores/presets/effectivePreset';
import { createVerseSlide } from '@/utils/timeline/createVerseSlide';
import { sectionsOfDeck, toSection } from './deckSections';

interface Placement {
  /**
   * Becomes the `parentId` of each slide.
   */
  groupId?: string;
  presetId: string;
}

/** A section's own words as one slide, followed by a verse slide for each verse that was looked up. */
export function sectionToTimelineSlides(
  section: SlideSection,
  { startIndex = 0, ...placement }: Placement & { startIndex?: number },
): SlideV3[] {
  const elements = validElements(section.metadata?.elements);
  const verses = elements.filter(isFilledScripture);
  // Without verses the section goes through as it is stored, with its own document, and nothing is
  // derived anew. Old sections that hold only text take this way too.
  if (verses.length === 0) return [sectionToAuthoredSlide(section, startIndex, placement)];

  const authored = elements.filter((element) => !isFilledScripture(element));
  // A section of verses alone gets no slide for words, so its first verse takes `startIndex`
  // itself. With a start of 1, one point and two verses, the slides get 1, 2 and 3.
  const slides =
    authored.length > 0
      ? [sectionToAuthoredSlide(rebuiltFrom(authored, section), startIndex, placement)]
      : [];

  for (const verse of verses) {
    const { groupId: parentId, presetId } = placement;
    const slide = verseSlideFromScriptureElement(verse, {
      presetId,
      parentId,
      slideIndex: startIndex + slides.length,
    });
    // A verse slide is built from its element and not from the section, so what it needs of the
    // section's metadata has to be added here.
    const { keepOnThisComputer } = section.metadata ?? {};
    slides.push({
      ...slide,
      metadata: withoutUndefined({
        ...slide.metadata,
        keepOnThisComputer,
        sectionId: section.id || undefined,
      }),
    });
  }
  return slides;
}

/**
 * Derives text and document again from the elements that are left, since the stored ones still
 * include the verses. The stored primary type holds only if a remaining element has it: a section
 * stored as `scripture` whose only other element is a `sub_point` gets a new one. `toSection` does
 * not read `order`, so 0 will do.
 */
function rebuiltFrom(elements: TextElement[], section: SlideSection): SlideSection {
  const { primaryType: stored, sectionTitle } = section.metadata ?? {};
  const primaryType = elements.some((element) => element.type === stored) ? stored : primaryTypeOf(elements);
  return toSection(
    { id: section.id, order: 0, elements, primaryType, sectionTitle, wordCount: wordCountOf(elements) },
    section,
  );
}

export function sectionToAuthoredSlide(
  section: SlideSection,
  slideIndex: number,
  { groupId, presetId }: Placement,
): SlideV3 {
  // The slide needs an id even if the section has none. `sectionId` below is taken from the
  // section itself, so it never holds a random id that leads nowhere.
  const id = section.id || crypto.randomUUID();
  const source = {
    ...section,
    id,
    kind: 'slide',
    originalType: 'TEXT',
    content: section.text,
    layout: layoutOfRole(section),
  } as const;
  // The document comes first, and the extracted parts fill what it leaves empty. `||` is used
  // below so that an empty string counts as missing too.
  const document = toContentDocument(source);
  const parts = extractSlideTextParts(source);

  const { sourceKind, layoutIntent } = document;
  const title = stripWellFormedEmphasis(document.title || parts.title || '') || undefined;
  // Matched by position: the names in the list must keep the order of the variables, and
  // `speakerNotes` is called `notes` in both sources.
  const [subtitle, body, quote, speakerNotes, reference, version] = (
    ['subtitle', 'body', 'quote', 'notes', 'reference', 'version'] as const
  ).map((name) => document[name] || parts[name]);

  // `lyrics` and `media` are not passed on as the slide's layout, which then comes from the
  // section's role. The intent itself stays in the metadata.
  const slide = withoutUndefined<SlideV3>({
    id,
    kind: sourceKind === 'authored-passage' || layoutIntent === 'passage' ? 'passage' : 'slide',
    originalType: 'TEXT',
    parentId: groupId,
    slideIndex,
    presetId,
    layout: layoutIntent === 'lyrics' || layoutIntent === 'media' ? source.layout : layoutIntent,
    content: document.primaryText || parts.primaryText || section.title || '',
    title,
    resolvedTitle: title,
    subtitle,
    ref: reference,
    version,
    metadata: withoutUndefined({
      ...section.metadata,
      sectionId: section.id || undefined,
      role: section.role,
      duration: section.duration,
      subtitle,
      body,
      quote,
      speakerNotes,
      reference,
      version,
      contentDocument: document,
      sourceKind,
      layoutIntent,
    }),
  });

  // Worked out last, because it reads the finished slide. Slide and metadata then hold the same
  // payload, which replaces one that the section had stored.
  const payload = payloadFromContentDocument(slide);
  return { ...slide, payload, metadata: { ...slide.metadata, payload } };
}

/** The layout of a section that stores no document. A title layout has no box for further text. */
function layoutOfRole({ role, title, text }: SlideSection): string {
  // With the title "Hope", the text " Hope " or none gives `title`, while "Advent" gives `body`,
  // so that the text has a box to go in.
  if (role === 'quote') return 'quote';
  return (role === 'title' || role === 'subtitle') && title && (!text || text.trim() === title.trim())
    ? 'title'
    : 'body';
}

function verseSlideFromScriptureElement(
  element: TextElement,
  options: Pick<SlideV3, 'presetId' | 'parentId' | 'slideIndex'> & { id?: string },
): SlideV3 {
  const reference = element.reference?.trim();
  // The caller has filtered its elements already. This also refuses a reference of nothing but
  // blanks, and narrows `reference` to a string.
  if (!reference || !isFilledScripture(element)) {
    throw new Error(
      'verseSlideFromScriptureElement requires a resolved scripture element (translationSource set by the override flow)',
    );
  }

  // A reference that cannot be parsed still makes a slide, which shows it as written but has no
  // book, chapter or verses. If the parser gives no last verse, the first one serves as the last.
  const parsed = parseReference(reference);
  const { book, chapter, verseStart, verseEnd = verseStart } = parsed.success ? parsed.reference : {};
  const { version, copyright, fumsToken, translationSource, fetchedAt, textOmitted } = element;

  const slide = createVerseSlide({
    ...options,
    text: element.text.trim(),
    reference,
    title: reference,
    version,
    copyright: copyright?.text,
    fumsToken,
    translationSource,
    fetchedAt,
    book,
    chapter,
    verseStart,
    verseEnd,
  });
  return textOmitted ? { ...slide, textOmitted } : slide;
}

/**
 * `totalSlides` equals the length of `children`, so muted sections do not count.
 */
interface DeckGroupData {
  id: string;
  type: 'GROUP';
  kind: 'SERMON';
  title: string;
  presetId: string;
  children: SlideV3[];
  totalSlides: number;
}

export type DeckLibraryItem = {
  id: string;
  title: string;
  sourceType: 'plain-text';
  /**
   * The whole deck, muted sections included, whatever the group shows.
   */
  slideData: PlainTextSlideData;
} & ({ type: 'Slide' } | { type: 'GROUP'; groupData: DeckGroupData });

/** The slides that a deck puts into the service. */
export function deckTimelineSlides(deck: PlainTextSlideData): SlideV3[] {
  const presetId = presetIdToStore('slide', deck.presetId);
  const slides: SlideV3[] = [];
  for (const section of sectionsOfDeck(deck)) {
    // `slides.length` is read before the push, so it is the index of the section's first slide.
    if (!section.muted)
      slides.push(
        ...sectionToTimelineSlides(section, { groupId: deck.id, presetId, startIndex: slides.length }),
      );
  }
  return slides;
}

/** A deck as the Slides browser lists it. The group bears the deck's id, which links it back to the library. */
export function deckLibraryItem(deck: PlainTextSlideData): DeckLibraryItem {
  const { id, title } = deck;
  const item = { id, title, sourceType: 'plain-text', slideData: deck } as const;
  // An old deck without sections is listed as a single slide, although `deckTimelineSlides` can
  // build slides from it. A deck whose sections are all muted is still a group, with no children.
  if (!deck.slides?.length) return { ...item, type: 'Slide' };

  const presetId = presetIdToStore('slide', deck.presetId);
  const children = deckTimelineSlides(deck);
  return {
    ...item,
    type: 'GROUP',
    groupData: { id, type: 'GROUP', kind: 'SERMON', title, presetId, children, totalSlides: children.length },
  };
}
