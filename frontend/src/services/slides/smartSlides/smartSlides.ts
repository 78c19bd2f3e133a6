import { MAX_SERMON_NOTES } from '@cloud/slideDesigner';
import type { PlainTextSlideData } from '@shared/slides/deck';
import { errorFields } from '@shared/utils/errorName';
import { editDeck } from '@/services/library/deckActions';
import { checkDiskForSaving } from '@/services/saving/timelineSaving';
import { notifyError } from '@/stores/notifications/notify';
import { useSmartSlidesStore } from '@/stores/slides/smartSlidesStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { createRendererLogger } from '@/utils/logger';
import { designDeck, saveDesignedDeck } from './designDeck';
import { fillScripture } from './fillScripture';
import { citesScripture } from './scriptureCards';

/** What people call this part of the program. */
export const SMART_SLIDES_NAME = 'Zariz Avidiz';

const logger = createRendererLogger('SmartSlides');

const { getState: get, setState: set, getInitialState } = useSmartSlidesStore;

/** Changes whenever the operator leaves. Work that ends after that changes nothing. */
let visit = {};

export function openSmartSlides(): void {
  set({ isOpen: true });
}

export function leaveSmartSlides(): void {
  visit = {};
  set(getInitialState(), true);
}

/** Has slides made of the notes. Those with verses wait for the operator's choice of Bible; others are saved at once. */
export async function designSlides(): Promise<void> {
  const { rawText, work } = get();
  if (work) return;
  if (!rawText.trim()) return set({ error: 'Please enter some text to process' });
  if (rawText.length > MAX_SERMON_NOTES) {
    const [limit, given] = [MAX_SERMON_NOTES, rawText.length].map((count) => count.toLocaleString());
    return set({ error: `Input is too long. Maximum is ${limit} characters (currently ${given}).` });
  }

  const started = visit;
  set({ work: 'designing', error: null });
  try {
    const { slides, title } = await designDeck(rawText);
    if (started !== visit) return;

    set({ slides, groupTitle: title, work: null });
    if (slides.length === 0) set({ phase: 'empty' });
    else if (slides.some(({ elements }) => elements.some(citesScripture))) set({ phase: 'translations' });
    else await saveDesignedSlides();
  } catch (error) {
    if (started !== visit) return;
    logger.warn('Slides could not be designed', errorFields(error));
    set({ work: null, error: describeFailure(error) });
  }
}

/** Shows the verses in the translations that were chosen, and saves. */
export async function takeChosenTranslations(): Promise<void> {
  const { slides, translations, work } = get();
  if (work) return;

  const started = visit;
  set({ work: 'filling' });
  const filled = await fillScripture(slides, translations);
  if (started !== visit) return;

  set({ slides: filled, work: null });
  await saveDesignedSlides();
}

/** Puts the deck into the library and opens it there. One that cannot be saved stays here, to try again. */
export async function saveDesignedSlides(): Promise<void> {
  const { slides: cards, groupTitle, work, phase } = get();
  if (work) return;

  let deck: PlainTextSlideData;
  set({ work: 'saving' });
  try {
    deck = await saveDesignedDeck({ slides: cards, title: groupTitle });
  } catch {
    void checkDiskForSaving();
    notifyError("Couldn't save the slides.", 'Try again.');
    set({ work: null, phase: phase === 'notes' ? 'saveFailed' : phase });
    return;
  }
  leaveSmartSlides();
  editDeck(deck.id);
}

function describeFailure(error: unknown): string {
  const message = error instanceof Error ? error.message : '';
  if (!useOnlineStatusStore.getState().isOnline || /network|fetch failed/i.test(message))
    return "You're offline. Check your internet connection and try again.";
  if (/signed-in|Smart features unavailable|HTTP 401/.test(message))
    return `Please sign in to use ${SMART_SLIDES_NAME}.`;
  return 'Something went wrong on our end. Please try again in a moment.';
}
