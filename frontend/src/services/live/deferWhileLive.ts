import { selectIsPresentingLive } from '@/stores/live/liveSelectors';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isPresentingLive } from './isPresentingLive';

/**
 * Runs the action once nothing is on the screens: now, or as soon as the show ends. Answers the function that
 * calls a waiting action off.
 */
export function deferWhileLive(action: () => void): () => void {
  if (!isPresentingLive()) {
    action();
    return () => {};
  }

  const stopWaiting = useUnifiedStore.subscribe(selectIsPresentingLive, (isLive) => {
    if (isLive) return;
    stopWaiting();
    action();
  });
  return stopWaiting;
}
