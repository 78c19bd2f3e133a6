import type { TeamLabel } from '@shared/sync/library';
import { create } from 'zustand';

interface LibraryLabels {
  labels: readonly TeamLabel[];
  /** By kind, a colon and the item's id. */
  labelIdsByItem: ReadonlyMap<string, readonly string[]>;
}

/** The labels that the church gave its items. There are none while library sync does not run. */
export const useLibraryLabelsStore = create<LibraryLabels>(() => ({ labels: [], labelIdsByItem: new Map() }));
