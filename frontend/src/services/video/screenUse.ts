import { create } from 'zustand';
import { anyOutputLive, selectIsPresentingLive } from '@/stores/live/liveSelectors';
import type { UnifiedState } from '@/stores/unifiedState';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** In many churches the screens are never turned off. Nothing on them for so long means that nobody is at work. */
const QUIET_MS = 3 * 60_000;

/** Whether heavy work could disturb an audience. Closed screens are free at once. */
export const useScreenUse = create(() => ({ isInUse: false }));

/** Keeps `useScreenUse`, for the life of the page. */
export function followScreenUse(): void {
  let timer: ReturnType<typeof setTimeout> | undefined;

  function update(state: UnifiedState): void {
    clearTimeout(timer);
    useScreenUse.setState({ isInUse: anyOutputLive(state) });
    if (!selectIsPresentingLive(state))
      timer = setTimeout(() => useScreenUse.setState({ isInUse: false }), QUIET_MS);
  }

  update(useUnifiedStore.getState());
  useUnifiedStore.subscribe((state, previous) => {
    const hasChanged = [anyOutputLive, selectIsPresentingLive].some((read) => read(state) !== read(previous));
    if (hasChanged) update(state);
  });
}
