/*
 * Reports changes in a chosen set of parts from two stores, by keeping the last list of them and
 * comparing it with a fresh one after each update of either store.
 */
import { shallow } from 'zustand/shallow';
import { useHiddenLayersStore } from '@/stores/live/hiddenLayersStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

function partsOfShow(): unknown[] {
  const { init, timeline, live, navigation } = useUnifiedStore.getState();
  const { screens } = useHiddenLayersStore.getState();
  const { timelineOrder, groups, slides } = timeline;

  return [
    init.status,
    timelineOrder,
    groups,
    slides,
    live.current,
    navigation.currentKey,
    navigation.cuedItemId,
    screens,
  ];
}

/** Tells of changes to the service, the cursor, the live slide and what is cleared, and of nothing else. */
export function watchShow(onChange: () => void): () => void {
  let parts = partsOfShow();

  function compare(): void {
    const before = parts;
    // Stored before onChange runs, so that a change made in there is compared with the new parts.
    parts = partsOfShow();
    // Parts are compared by identity, so a map changed in place goes unnoticed.
    if (!shallow(before, parts)) onChange();
  }

  const subscriptions = [useUnifiedStore.subscribe(compare), useHiddenLayersStore.subscribe(compare)];
  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}
