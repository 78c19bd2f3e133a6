/*
 * Subscribes to what a deck is read from, and has the editing object read it again when one of
 * these changes.
 */
import { useMemo, useSyncExternalStore } from 'react';
import type { DeckEditing } from '@/services/slides/editor/DeckEditing';
import type { SlideDeckView } from '@/services/slides/editor/deckView';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useEffectivePresetId } from '../presets/useEffectivePresetId';

/** The deck being edited, read again whenever the timeline or the Slides library changes. */
export function useSlideDeck(editing: DeckEditing): SlideDeckView {
  const slides = useUnifiedStore((state) => state.timeline.slides);
  const groups = useUnifiedStore((state) => state.timeline.groups);
  // React compares snapshots by identity, so `getAll` has to return the same value until the
  // library changes.
  const decks = useSyncExternalStore(SlideLibraryClient.subscribe, () => SlideLibraryClient.getAll());
  const defaultPresetId = useEffectivePresetId('slide');

  // `readDeck` takes no arguments, so the last four dependencies serve only as signals to read
  // again.
  return useMemo(() => editing.readDeck(), [editing, slides, groups, decks, defaultPresetId]);
}
