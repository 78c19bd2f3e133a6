/*
 * Answers from the store's state at the moment of the call, without subscribing.
 */
import { selectIsPresentingLive } from '@/stores/live/liveSelectors';
import { useUnifiedStore } from '@/stores/unifiedStore';

export function isPresentingLive(): boolean {
  return selectIsPresentingLive(useUnifiedStore.getState());
}
