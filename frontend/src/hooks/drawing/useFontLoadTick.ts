import { useSyncExternalStore } from 'react';
import { finishedFontLoads } from '@/utils/drawing/fonts/fontLoader';

const NEVER_CHANGES = { count: () => 0, subscribe: () => () => {} };

/** A number that rises whenever fonts finish loading, so that whatever measured text measures again. */
export function useFontLoadTick(enabled = true): number {
  const { subscribe, count } = enabled ? finishedFontLoads : NEVER_CHANGES;
  return useSyncExternalStore(subscribe, count);
}
