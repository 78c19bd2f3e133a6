import { isOnlineLicensedText } from '@shared/bible/capabilities';
import { type LicensedTextRemovalPolicy, policyCovers } from '@shared/bible/removalPolicy';
import { dropText, type Rewrite, rewriteMetadataTexts, rewriteTexts } from '@shared/bible/textWalk';
import { deckSummary, type PlainTextSlideData, type SlideSection } from '@shared/slides/deck';
import type { TextElement } from '@shared/slides/textElement';
import type { RecordCodec } from '../libraryDb/libraryRecords';
import { getLicensedTextCipher, holdsSealedText } from './cipher';

type Deck = PlainTextSlideData;

/** The library stores whatever the page sends, so not even the lists can be taken on trust. */
const listOf = <Item>(list: Item[] | undefined) => (Array.isArray(list) ? list.filter(Boolean) : []);

const sectionsOf = (deck: Deck) => listOf(deck.slides);

const elementsOf = (section: SlideSection) => listOf(section.metadata?.elements);

const holdsText = (element: TextElement) => Boolean(element.text || element.userText);

function licensedElements(section: SlideSection): TextElement[] {
  if (section.metadata?.keepOnThisComputer) return [];
  return elementsOf(section).filter(
    (element) =>
      element.type === 'scripture' && isOnlineLicensedText(element.version, element.translationSource),
  );
}

/** Rewrites, in place, the elements' texts and every text of the section that may quote them. */
function rewriteSection(section: SlideSection, elements: TextElement[], rewrite: Rewrite): void {
  for (const element of elements) {
    if (rewriteTexts(element, ['text', 'userText'], rewrite)) markOmitted(element);
  }

  const droppedOwn = rewriteTexts(section, ['text', 'body', 'quote'], rewrite);
  if (rewriteMetadataTexts(section.metadata, rewrite) || droppedOwn) markOmitted(section);
}

function markOmitted(node: SlideSection | TextElement): void {
  node.text ??= '';
  node.textOmitted = true;
}

/** Keeps licensed verses inside decks sealed at rest. */
export const licensedDeckCodec: RecordCodec<Deck> = {
  toStored(deck) {
    if (sectionsOf(deck).flatMap(licensedElements).length === 0) return deck;

    const { seal } = getLicensedTextCipher();
    // Not `structuredClone`: it keeps shared objects shared, and those would be sealed twice.
    const sealed: Deck = JSON.parse(JSON.stringify(deck));
    for (const section of sectionsOf(sealed)) {
      const elements = licensedElements(section);
      if (elements.length > 0) rewriteSection(section, elements, seal);
    }
    rewriteTexts(sealed, ['content'], seal);
    return sealed;
  },

  fromStored(stored, json) {
    if (!holdsSealedText(json)) return stored;

    const { open } = getLicensedTextCipher();
    const deck = structuredClone(stored);
    for (const section of sectionsOf(deck)) rewriteSection(section, elementsOf(section), open);
    if (rewriteTexts(deck, ['content'], open)) deck.content = deckSummary(sectionsOf(deck));
    return deck;
  },
};

/** Dates the undated licensed verses of a deck in its stored form. Null when there are none. */
export function stampDeckFetchDates(deck: Deck, nowIso: string): Deck | null {
  const stamped = structuredClone(deck);
  const undated = sectionsOf(stamped)
    .flatMap(licensedElements)
    .filter((element) => holdsText(element) && !element.fetchedAt && !element.textOmitted);

  for (const element of undated) element.fetchedAt = nowIso;
  return undated.length > 0 ? stamped : null;
}

/** The deck without the text that the policy covers. Null when it holds none. */
export function removeDeckLicensedText(deck: Deck, policy: LicensedTextRemovalPolicy): Deck | null {
  const cleaned = structuredClone(deck);
  let changed = false;

  for (const section of sectionsOf(cleaned)) {
    const covered = licensedElements(section).filter(
      (element) => holdsText(element) && policyCovers(policy, element.version),
    );
    if (covered.length === 0) continue;

    rewriteSection(section, covered, dropText);
    markOmitted(section);
    for (const element of covered) delete element.fetchedAt;
    delete section.metadata?.scriptureFetchedAt;
    changed = true;
  }
  return changed ? { ...cleaned, content: deckSummary(sectionsOf(cleaned)) } : null;
}
