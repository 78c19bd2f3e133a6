import { create } from 'zustand';
import { selectIsAllCleared, useHiddenLayersStore } from '@/stores/live/hiddenLayersStore';
import { anyOutputLive, selectIsPresentingLive } from '@/stores/live/liveSelectors';
import { useShowStore } from '@/stores/live/showStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** In many churches the screens are never turned off. Nothing on them for so long means that nobody is at work. */
const QUIET_MS = 3 * 60_000;

/** Whether heavy work could disturb an audience. Closed screens are free at once. */
export const useScreenUse = create(() => ({ isInUse: false }));

/** The last slide stays live under cleared screens. During a show, it may be back with the next key. */
function isAnythingShown(): boolean {
  const isOver = !useShowStore.getState().isUnderWay && selectIsAllCleared(useHiddenLayersStore.getState());
  return selectIsPresentingLive(useUnifiedStore.getState()) && !isOver;
}

/** Keeps `useScreenUse`, for the life of the page. */
export function followScreenUse(): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let before: { areOpen: boolean; isShown: boolean } | undefined;

  function update(): void {
    const areOpen = anyOutputLive(useUnifiedStore.getState());
    const isShown = isAnythingShown();
    if (before?.areOpen === areOpen && before.isShown === isShown) return;

    before = { areOpen, isShown };
    clearTimeout(timer);
    useScreenUse.setState({ isInUse: areOpen });
    if (!isShown) timer = setTimeout(() => useScreenUse.setState({ isInUse: false }), QUIET_MS);
  }

  update();
  for (const store of [useUnifiedStore, useHiddenLayersStore, useShowStore]) store.subscribe(update);
}
