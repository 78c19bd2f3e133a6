import { create } from 'zustand';
import type { ReadabilityFix } from '@/utils/editor/readability/verdict';

export interface HardToRead {
  fixes: ReadabilityFix[];
  checkedAgainstVideoStill: boolean;
}

interface ReadabilityState {
  /** By node id, for the layout being edited. */
  hardToRead: ReadonlyMap<string, HardToRead>;
  /** The texts that the operator chose to leave as they are, until the editor closes. */
  keptIds: ReadonlySet<string>;
}

export const useReadabilityStore = create<ReadabilityState>()(() => ({
  hardToRead: new Map(),
  keptIds: new Set(),
}));

export function keepAsIs(id: string): void {
  useReadabilityStore.setState(({ hardToRead, keptIds }) => ({
    hardToRead: new Map([...hardToRead].filter(([flagged]) => flagged !== id)),
    keptIds: new Set(keptIds).add(id),
  }));
}
