/*
 * Fills a pulled deck with words that its canonical form left out, taken from the deck on this
 * computer. Each section marked `textOmitted` is paired with a local one, and `refill` then
 * restores it whole or element by element. The refilled deck is canonicalized again at the end,
 * and its hash decides whether it is used.
 */
import type { LibraryBodyKind } from '@cloud/sync/limits';
import { serializeCanonical } from '@shared/sync/serializeCanonical';
import { isRecord } from '@shared/utils/isRecord';
import { canonicalSection, elementsOf } from './canonicalDeck';
import { canonicalizeLibraryItem } from './canonicalizeLibraryItem';
import { withoutIdentity } from './sameLibraryContent';

type Fields = Record<string, unknown>;

/**
 * Puts this computer's own licensed verse text back into a deck that came without it. Only what the canonical form
 * leaves out is filled in, so the result still has the hash of what was pulled.
 */
export function restoreWithheldText(kind: LibraryBodyKind, pulledBody: string, localData: unknown): string {
  const pulled: unknown = JSON.parse(pulledBody);
  if (kind !== 'slide' || !isRecord(pulled) || !isRecord(localData)) return pulledBody;

  const sections = sectionsOf(pulled);
  if (!sections.some((section) => section.textOmitted)) return pulledBody;

  const twinOf = pairSections(sections, sectionsOf(localData));
  const slides = sections.map((section, index) => {
    const local = section.textOmitted ? twinOf(section, index) : undefined;
    return local ? refill(section, local) : section;
  });

  const restored = JSON.stringify({ ...pulled, slides });
  const hashOf = (body: string) => canonicalizeLibraryItem(kind, JSON.parse(body)).contentHash;
  // All or nothing: if one refilled section changes the hash, the refills of the others are given
  // up too and the pulled body is returned.
  return hashOf(restored) === hashOf(pulledBody) ? restored : pulledBody;
}

function sectionsOf({ slides }: Fields): Fields[] {
  return Array.isArray(slides) ? slides.filter(isRecord) : [];
}

/** Sections are paired by id, or by place when the decks differ in nothing but those ids. */
function pairSections(pulled: Fields[], local: Fields[]) {
  // Compares canonical forms in order, so a single changed word or a moved section turns off
  // pairing by place for the whole deck.
  const sameButForIds =
    pulled.length === local.length &&
    pulled.every((section, index) => {
      const twin = local[index];
      return twin && sameText(withoutIdentity(section), withoutIdentity(canonicalSection(twin)));
    });
  if (sameButForIds) return (_section: Fields, index: number) => local[index];

  const unused = [...local];
  return (section: Fields) => {
    const index = section.id ? unused.findIndex(({ id }) => id === section.id) : -1;
    // Taking the local section out of `unused` keeps it from serving twice: of two pulled sections
    // with one id, the second gets the next local match or none.
    return index < 0 ? undefined : unused.splice(index, 1)[0];
  };
}

function refill(section: Fields, local: Fields): Fields {
  const metadata = isRecord(section.metadata) ? section.metadata : {};
  const localMetadata = isRecord(local.metadata) ? local.metadata : {};
  const localForm = canonicalSection(local);

  // With equal sources the words made from them can be taken over as they are. A member that the
  // local section lacks becomes undefined, replaces the pulled one and is dropped by
  // `JSON.stringify`.
  if (sameText(sourceOf(section), sourceOf(localForm))) {
    const { text, body, quote } = local;
    const { elements, contentDocument, payload, body: ownBody, quote: ownQuote } = localMetadata;
    return {
      ...section,
      ...{ text, body, quote },
      metadata: { ...metadata, elements, contentDocument, payload, body: ownBody, quote: ownQuote },
    };
  }

  // `forms` and `unused` must stay in step, since an index found in one is used in the other. With
  // a local note and verse, a pulled verse without its words matches form 1; entry 1 leaves both
  // lists, and the local verse takes its place. Without a match the pulled element stays.
  const unused = elementsOf(localMetadata);
  const forms = elementsOf(isRecord(localForm.metadata) ? localForm.metadata : {});
  const elements = elementsOf(metadata).map((element) => {
    const index = element.textOmitted ? forms.findIndex((form) => sameText(form, element)) : -1;
    if (index < 0) return element;

    forms.splice(index, 1);
    return unused.splice(index, 1)[0];
  });
  return { ...section, metadata: { ...metadata, ...(elements.length > 0 && { elements }) } };
}

/** What a section's words were made from. */
function sourceOf({ metadata }: Fields): Fields {
  if (!isRecord(metadata)) return {};
  const { elements, reference, version, primaryType, sourceKind } = metadata;
  return { elements, reference, version, primaryType, sourceKind };
}

function sameText(a: Fields | undefined, b: Fields | undefined): boolean {
  return serializeCanonical(a) === serializeCanonical(b);
}
