import { deckSummary, type PlainTextSlideData, type SlideSection } from '@shared/slides/deck';
import { deckLayoutOf } from '@shared/slides/deckLayouts';
import type { SlideV3 } from '@shared/timeline/slide';
import { followInService } from '@/services/library/placedEdits';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { libraryDeckStep } from '@/stores/timeline/libraryDeckStep';
import { beginOwnStep, joinNewestStep } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { allowedSlideOps, dropPlaceOf, type SlideDeckOp } from './deckOps';
import type { SlideCard, SlideDeckView } from './deckView';
import { planSections } from './sectionOps';
import { rebuildDeckSlide, rewordSection } from './slideElements';
import { captureTimelineItem, putTimelineItem } from './timelineItem';
import { changeTimeline } from './timelineOps';

interface Reversible {
  undo(): Promise<void>;
  redo(): Promise<void>;
}

export interface SlideOpOutcome extends Reversible {
  /** The card to select afterwards. */
  selectKey: string;
  /** The timeline took the change and its library copy did not. */
  libraryFailure?: { error: unknown };
}

type DeckChange = Record<'was' | 'now', Pick<PlainTextSlideData, 'slides' | 'content'>>;

/** The sections whose last edit in the service the library could not save. */
const sectionsBehind = new Set<string | undefined>();

function refusalOf({ type }: SlideDeckOp, { locked }: SlideCard): string {
  if (locked && type === 'setText') return 'Bible text cannot be changed here.';
  if (locked && type === 'duplicate') return 'a Bible verse cannot be copied here.';
  return `this slide does not allow "${type}".`;
}

/** Null when there was nothing to change. When it fails, nothing has changed. */
export async function runDeckOp(
  deck: SlideDeckView,
  card: SlideCard,
  asked: SlideDeckOp,
): Promise<SlideOpOutcome | null> {
  const { library, cards } = deck;
  if (!allowedSlideOps(deck, card)[asked.type]) throw new Error(`Slide editor: ${refusalOf(asked, card)}`);
  if (
    asked.type === 'move' &&
    asked.beforeKey !== null &&
    !cards.some(({ key }) => key === asked.beforeKey)
  ) {
    throw new Error('Slide editor: that slide is no longer in the deck.');
  }

  const op =
    asked.type === 'move' ? { ...asked, beforeKey: dropPlaceOf(cards, card, asked.beforeKey) } : asked;
  const newSectionId = crypto.randomUUID();
  const sections = library
    ? planSections(op, {
        sections: library.sections,
        cards,
        card,
        newSectionId,
        isBehind: sectionsBehind.has(card.sectionId),
      })
    : null;
  const newSection = sections?.find(({ id }) => id === newSectionId);
  if (deck.source === 'timeline') return runOnTimeline(op, deck, card, sections, newSection);

  const change = await writeSections(deck, sections);
  return change && { ...change, selectKey: newSection?.id ?? card.key };
}

async function runOnTimeline(
  op: SlideDeckOp,
  deck: SlideDeckView,
  card: SlideCard,
  sections: SlideSection[] | null,
  newSection: SlideSection | undefined,
): Promise<SlideOpOutcome | null> {
  if (useUnifiedStore.getState().timeline.isHydrating) {
    throw new Error('Slide editor: the timeline is still loading. Nothing was changed.');
  }

  const before = captureTimelineItem(deck.group?.id ?? card.key);
  const endStep = beginOwnStep();
  const selectKey = changeTimeline(op, deck, card, newSection);
  if (!selectKey) {
    // A library copy that lags behind still catches up with a text.
    const caughtUp = op.type === 'setText' ? await writeSections(deck, sections) : null;
    if (caughtUp) {
      sectionsBehind.delete(card.sectionId);
      await linksOf(deck, sections, before.id).follow('change');
    }
    return caughtUp && { ...caughtUp, selectKey: card.key };
  }

  const after = captureTimelineItem(
    useUnifiedStore.getState().timeline.slides.get(selectKey)?.parentId ?? before.id,
  );
  const wouldEmptyLibraryCopy = op.type === 'delete' && !sections?.some(({ muted }) => !muted);
  const copied = wouldEmptyLibraryCopy ? null : sections;
  const isOnlyInService =
    !copied &&
    (op.type === 'setText' || op.type === 'setLayout' || (op.type === 'delete' && !card.sectionId));
  const edited = after.slides.find(({ id }) => id === card.key);
  const onlyInService = isOnlyInService ? changeInService(deck, card, edited) : undefined;
  const links = linksOf(deck, copied, after.id, onlyInService);
  links.joinLibrary('change');
  await links.follow('change');
  let inLibrary: Reversible | null = null;
  let libraryFailure: SlideOpOutcome['libraryFailure'];

  try {
    inLibrary = await writeSections(deck, copied);
    if (inLibrary) sectionsBehind.delete(card.sectionId);
  } catch (error) {
    sectionsBehind.add(card.sectionId);
    await links.follow('undo');
    libraryFailure = { error };
  }
  const step = libraryFailure ? null : endStep();

  return {
    selectKey,
    libraryFailure,
    async undo() {
      if (step?.undo()) return;

      putTimelineItem(before, after.id);
      links.joinLibrary('undo');
      await links.follow('undo');
      await inLibrary?.undo();
    },
    async redo() {
      if (step?.redo()) return;

      putTimelineItem(after, before.id);
      links.joinLibrary('change');
      await links.follow('change');
      await inLibrary?.redo();
    },
  };
}

/** What goes along with a change that is made to a deck in one place of the service. */
function linksOf(
  { library }: SlideDeckView,
  sections: SlideSection[] | null,
  itemId: string,
  onlyInService?: DeckChange,
) {
  const deck = library?.deck;
  const inLibrary: DeckChange | null | undefined = deck &&
    sections && {
      was: { slides: deck.slides, content: deck.content },
      now: { slides: sections, content: deckSummary(sections) },
    };
  const inService = inLibrary ?? onlyInService;
  const inTurn = ({ was, now }: DeckChange, step: 'change' | 'undo') =>
    step === 'change' ? { was, now } : { was: now, now: was };

  return {
    /** An undo in the service, after the editor has closed, takes the library copy along. */
    joinLibrary(step: 'change' | 'undo') {
      if (!deck || !inLibrary) return;
      const { was, now } = inTurn(inLibrary, step);
      joinNewestStep(libraryDeckStep(deck.id, { now, before: was }));
    },
    /** The deck's other places in the service take the change too. */
    async follow(step: 'change' | 'undo') {
      if (!deck || !inService) return;
      const { was, now } = inTurn(inService, step);
      await followInService({ ...deck, ...was }, { ...deck, ...now }, itemId);
    },
  };
}

/**
 * A change to a slide whose section the library lacks, or keeps with other words. `edited` is the slide afterwards, if it
 * is still there.
 */
function changeInService(
  { library }: SlideDeckView,
  { slide, sectionId = slide.metadata?.sectionId }: SlideCard,
  edited: SlideV3 | undefined,
): DeckChange | undefined {
  if (!library || !sectionId) return undefined;

  const { sections } = library;
  const at = sections.findIndex(({ id }) => id === sectionId);
  const saying = (shown: SlideV3) =>
    rewordSection(sections[at] ?? { id: sectionId, text: '' }, rebuildDeckSlide(shown), deckLayoutOf(shown));
  const holding = (shown?: SlideV3) => ({
    slides: sections.toSpliced(at < 0 ? sections.length : at, 1, ...(shown ? [saying(shown)] : [])),
  });
  return { was: holding(slide), now: holding(edited) };
}

/** Only the slides are written, and written back, so that an undo leaves a later rename alone. */
async function writeSections(
  { library, source }: SlideDeckView,
  sections: SlideSection[] | null,
): Promise<Reversible | null> {
  if (!library || !sections) return null;

  // An undo may come after another computer's edit, and must not pass for a change of that.
  const { id, slides, content, cloudVersion } = library.deck;
  const write = (changes: Partial<PlainTextSlideData>) =>
    SlideLibraryClient.update(id, { ...changes, cloudVersion }, { isFromService: source === 'timeline' });
  const redo = () => write({ slides: sections, content: deckSummary(sections) });
  await redo();
  return { redo, undo: () => write({ slides, content }) };
}
