/*
 * Builds the history step that keeps a deck in the Slides library in line with an undo or redo on
 * the timeline. A failed library update is logged and shown as a warning, while the timeline keeps
 * its change.
 */
import type { PlainTextSlideData } from '@shared/slides/deck';
import { errorName } from '@shared/utils/errorName';
import { SlideLibraryClient } from '../library/SlideLibraryClient';
import { notifyWarning } from '../notifications/notify';
import type { Companion } from '../timelineHistory';
import { log } from './timelineContext';

type DeckFields = Partial<Pick<PlainTextSlideData, 'presetId' | 'slides' | 'content'>>;

export function warnLibraryBehind(): void {
  notifyWarning('Changed on the timeline, but your Slides library couldn’t be updated.', {
    id: 'timeline-change-preset-library-failed',
  });
}

/** Takes a library deck back along with the service. One that has been changed again since is left alone. */
export function libraryDeckStep(
  deckId: string,
  { now, before }: Record<'now' | 'before', DeckFields>,
): Companion {
  return () => {
    const deck = SlideLibraryClient.get(deckId);
    // Spreading over existing keys keeps their order, so the two strings match only if the deck
    // still holds the values in now. A deck that is gone is skipped.
    const isAsLeft = deck && JSON.stringify({ ...deck, ...now }) === JSON.stringify(deck);
    if (isAsLeft) {
      SlideLibraryClient.update(deckId, before, { isFromService: true }).catch((error: unknown) => {
        log.error('A library deck could not follow an undo', { error: errorName(error) });
        warnLibraryBehind();
      });
    }
    // The opposite step, with the two states swapped, is returned even if the library was left
    // alone.
    return libraryDeckStep(deckId, { now: before, before: now });
  };
}
