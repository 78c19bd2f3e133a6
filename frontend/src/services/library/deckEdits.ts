/*
 * Writes single fields of a deck to the slide library, and leaves failures to the caller.
 */
import { keepRenamedCopy } from '@/services/sync/keepRenamedCopy';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';

export async function renameDeck(deckId: string, title: string): Promise<void> {
  // Runs to its end before the new title is written; if it fails, the title stays.
  await keepRenamedCopy('slide', deckId);
  return SlideLibraryClient.update(deckId, { title });
}

/** Without a preset, the deck follows the default for slides. */
export function setDeckPreset(deckId: string, presetId: string | null | undefined): Promise<void> {
  return SlideLibraryClient.update(deckId, { presetId: presetId || undefined });
}
