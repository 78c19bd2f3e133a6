/*
 * Opens, creates and renames decks for the operator, and turns a failed save into a notice instead
 * of an error for the caller. A new deck is saved before the editor opens, since the editor is
 * given just its id.
 */
import { deckSummary } from '@shared/slides/deck';
import { insertDeckSlideAfter } from '@/services/slides/deckSections';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { notifyError } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { renameDeck } from './deckEdits';

const TRY_AGAIN = 'Try again.';

let isCreating = false;

export function editDeck(deckId: string): void {
  useUnifiedStore.getState().modals.openSlideEditor({ kind: 'library', deckId });
}

/** Opens the editor on a new deck of one empty title slide. A second call meanwhile is ignored. */
export async function createBlankDeck(): Promise<void> {
  if (isCreating) return;

  const id = SlideLibraryClient.generateId();
  const slides = insertDeckSlideAfter([], null, crypto.randomUUID());
  const metadata = { tags: ['sermon'], splitPattern: 'custom' };

  try {
    // Set before the first await, so a second click during the save finds it and returns.
    isCreating = true;
    await SlideLibraryClient.save({
      id,
      title: 'New slides',
      slides,
      content: deckSummary(slides),
      metadata,
    });
    editDeck(id);
  } catch {
    notifyError("Couldn't create the slides.", TRY_AGAIN);
  } finally {
    // Cleared after a failure too, or no further deck could be created until a reload.
    isCreating = false;
  }
}

export function renameDeckOrSay(deckId: string, title: string): void {
  renameDeck(deckId, title).catch(() => notifyError("Couldn't rename the slides.", TRY_AGAIN));
}
