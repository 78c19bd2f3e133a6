/*
 * Brings a deck into the one form in which it is compared and sent, leaving out words that may not
 * leave this computer. Each table pairs the members of a type with readers, and readMembers
 * applies a table to a record. canonicalDeck starts at the deck, canonicalSection picks a table
 * for each slide, and readElement picks one for each element of a section unless the whole section
 * is marked to be kept here. The withheld tables are spread from the full ones, so a member added
 * to a full table also reaches its withheld forms unless it is overridden there.
 */
import { isLicensedTranslation } from '@shared/bible/capabilities';
import type { CopyrightInfo } from '@shared/bible/copyrightInfo';
import type { PlainTextSlideData, SlideSection } from '@shared/slides/deck';
import type { TextElement } from '@shared/slides/textElement';
import type { PayloadField, StoredContentPayload } from '@shared/timeline/payload';
import type { DeckSlideFacts, SlideMetadata } from '@shared/timeline/slide';
import type { SlideContent, SlotName } from '@shared/timeline/slideContent';
import { isRecord } from '@shared/utils/isRecord';
import {
  flag,
  listOf,
  type Members,
  type MembersOf,
  number,
  onlyTrue,
  readMembers,
  record,
  recordsOf,
  requiredText,
  stays,
  text,
} from './readers';

/** The mark of words that were imported and never leave this computer, whatever their translation. */
const KEEP_ON_THIS_COMPUTER = 'keepOnThisComputer';

type Fields = Record<string, unknown>;

/**
 * textOmitted is not copied from the input. It is set by the withheld table alone, so it tells
 * which form was chosen here and not what an earlier reader had marked.
 */
const ELEMENT = {
  type: text,
  text,
  userText: text,
  hasUserEmphasisEdits: flag,
  reference: text,
  version: text,
  needsLookup: flag,
  preferredTranslation: text,
  translationSource: text,
  copyright: record({ text, required: flag, abbreviation: text } satisfies MembersOf<CopyrightInfo>),
  author: text,
  term: text,
  pointNumber: number,
  fumsToken: stays,
  fetchedAt: stays,
  textOmitted: stays,
} satisfies MembersOf<TextElement>;

/** Without its words, in the same form whether or not this computer holds them. */
const WITHHELD_ELEMENT: Members = { ...ELEMENT, text: stays, userText: stays, textOmitted: () => true };

/**
 * Reached only through the metadata of a section that goes in full. The withheld forms drop the
 * whole document, since nearly any of these texts could repeat the licensed words.
 */
const CONTENT_DOCUMENT = {
  contentType: text,
  sourceKind: text,
  layoutIntent: text,
  primaryText: text,
  sourceSlideId: text,
  title: text,
  subtitle: text,
  attribution: text,
  reference: text,
  version: text,
  copyright: text,
  songNumber: text,
  sectionLabel: text,
  notes: text,
  body: text,
  quote: text,
  lyricLines: listOf(requiredText),
  slots: record({
    heading: text,
    subheading: text,
    attribution: text,
    number: text,
    reference: text,
    version: text,
    legal: text,
    'section-label': text,
    notes: text,
    primary: text,
    quote: text,
  } satisfies MembersOf<Record<SlotName, string>>),
  textOmitted: stays,
} satisfies MembersOf<SlideContent>;

const PAYLOAD = {
  type: text,
  layout: text,
  fields: recordsOf((field, path) =>
    readMembers(field, { role: text, text } satisfies MembersOf<PayloadField>, path),
  ),
  fumsToken: stays,
} satisfies MembersOf<StoredContentPayload>;

const SECTION_METADATA = {
  elements: recordsOf((element, path) => readElement(element, path)),
  primaryType: text,
  sectionTitle: text,
  subtitle: text,
  body: text,
  quote: text,
  reference: text,
  version: text,
  speakerNotes: text,
  notes: text,
  role: text,
  duration: number,
  sourceKind: text,
  layoutIntent: text,
  contentDocument: record(CONTENT_DOCUMENT),
  payload: record(PAYLOAD),
  [KEEP_ON_THIS_COMPUTER]: onlyTrue,
  sectionId: stays,
  sourceDeckId: stays,
} satisfies MembersOf<
  DeckSlideFacts & Pick<SlideMetadata, 'subtitle' | 'payload' | typeof KEEP_ON_THIS_COMPUTER>
>;

/** The document and the payload go whole: they are made again from the elements, and would quote the words. */
const WITHHELD_METADATA: Members = {
  ...SECTION_METADATA,
  body: stays,
  quote: stays,
  contentDocument: stays,
  payload: stays,
};

const SECTION = {
  id: text,
  text,
  role: text,
  title: text,
  subtitle: text,
  body: text,
  quote: text,
  speakerNotes: text,
  duration: number,
  muted: onlyTrue,
  mutedReason: text,
  metadata: record(SECTION_METADATA),
  textOmitted: stays,
} satisfies MembersOf<SlideSection>;

/**
 * Drops the section's own copy of the words, but its elements still go through readElement one by
 * one. With a licensed scripture element beside a plain one, the section's text is left out while
 * the plain element keeps its own.
 */
const WITHHELD_SECTION: Members = {
  ...SECTION,
  text: stays,
  body: stays,
  quote: stays,
  // Set whatever the input says, so a computer that holds the words and one that received the
  // section without them arrive at the same form.
  textOmitted: () => true,
  metadata: record(WITHHELD_METADATA),
};

/**
 * Here readElement is passed over: each element loses its words, whatever its type or translation.
 */
const KEPT_METADATA: Members = {
  ...WITHHELD_METADATA,
  elements: recordsOf((element, path) => readMembers(element, WITHHELD_ELEMENT, path)),
};

const KEPT_SECTION: Members = { ...WITHHELD_SECTION, metadata: record(KEPT_METADATA) };

/**
 * The times and the import fingerprint stay behind, so decks that differ in nothing else come out
 * alike.
 */
const DECK_METADATA = {
  tags: listOf(requiredText),
  splitPattern: text,
  createdAt: stays,
  updatedAt: stays,
  importFingerprint: stays,
} satisfies MembersOf<NonNullable<PlainTextSlideData['metadata']>>;

/**
 * canonicalSection can be named before its declaration because functions are hoisted. The tables
 * it reads are needed only once a deck is read.
 */
const DECK = {
  id: stays,
  sharedId: stays,
  title: text,
  presetId: text,
  slides: recordsOf(canonicalSection),
  metadata: record(DECK_METADATA),
  // A deck of slides keeps their words a second time, for the search.
  content: stays,
  textOmitted: stays,
  cloudVersion: stays,
} satisfies MembersOf<PlainTextSlideData>;

/**
 * A deck without slides has its words in content alone, so there content is read as text. An empty
 * slides list counts as none. The spread makes a new table and leaves DECK as it is for other
 * decks.
 */
export function canonicalDeck(deck: Fields) {
  const hasSlides = Array.isArray(deck.slides) && deck.slides.length > 0;
  return readMembers(deck, hasSlides ? DECK : { ...DECK, content: text });
}

export function canonicalSection(section: Fields, path = ''): Fields {
  return readMembers(section, membersOf(section), path);
}

/**
 * The order matters: the mark to keep words here is checked before any translation, because it
 * asks for the strictest form. Only the value true counts as the mark. A section without metadata
 * has nothing that could name a translation and goes in full.
 */
function membersOf({ metadata }: Fields): Members {
  if (!isRecord(metadata)) return SECTION;
  if (metadata[KEEP_ON_THIS_COMPUTER] === true) return KEPT_SECTION;

  const elements = elementsOf(metadata);
  // One licensed element is enough to withhold the section's words. The reference in the metadata
  // is consulted only when there are no elements.
  const quotesLicensedText =
    elements.length > 0 ? elements.some(isLicensedElement) : citesLicensedText(metadata);
  return quotesLicensedText ? WITHHELD_SECTION : SECTION;
}

/**
 * Entries that are not records are dropped, so a list such as [null, 'x'] counts as empty and
 * membersOf falls back to the section's reference.
 */
export function elementsOf({ elements }: Fields): Fields[] {
  return Array.isArray(elements) ? elements.filter(isRecord) : [];
}

function readElement(element: Fields, path: string): Fields {
  return readMembers(element, isLicensedElement(element) ? WITHHELD_ELEMENT : ELEMENT, path);
}

/**
 * Both conditions are needed: a heading that carries the version of a licensed translation still
 * keeps its words.
 */
function isLicensedElement({ type, version, translationSource }: Fields): boolean {
  return type === 'scripture' && isLicensedTranslation(version, translationSource);
}

/** Sections of older decks have no elements, only the reference beside their words. */
function citesLicensedText({ reference, version, translationSource }: Fields): boolean {
  // A version alone quotes nothing, so a missing or blank reference, such as two spaces, leaves
  // the section in its full form.
  return (
    typeof reference === 'string' &&
    reference.trim() !== '' &&
    isLicensedTranslation(version, translationSource)
  );
}
