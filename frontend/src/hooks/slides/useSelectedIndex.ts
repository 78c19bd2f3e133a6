import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import type { DeckEditing } from '@/services/slides/editor/DeckEditing';
import type { SlideCard } from '@/services/slides/editor/deckView';

/** The position of the selected card. When that card leaves the deck, the one that takes its place is selected. */
export function useSelectedIndex(editing: DeckEditing, cards: readonly SlideCard[]): number {
  const selectedKey = useStore(editing.store, (state) => state.selectedKey);
  const [lastIndex, setLastIndex] = useState(0);

  const found = cards.findIndex(({ key }) => key === selectedKey);
  const index = found >= 0 ? found : Math.min(lastIndex, cards.length - 1);
  const shownKey = cards[index]?.key;
  if (index !== lastIndex && index >= 0) setLastIndex(index);

  useEffect(() => {
    if (shownKey && editing.store.getState().selectedKey === selectedKey) editing.select(shownKey);
  }, [editing, shownKey, selectedKey]);

  return index;
}
