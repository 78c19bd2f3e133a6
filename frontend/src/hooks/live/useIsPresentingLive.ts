/*
 * Subscribes a component to the shared live selector of the unified store.
 */
import { selectIsPresentingLive } from '@/stores/live/liveSelectors';
import { useUnifiedStore } from '@/stores/unifiedStore';

export function useIsPresentingLive(): boolean {
  return useUnifiedStore(selectIsPresentingLive);
}
