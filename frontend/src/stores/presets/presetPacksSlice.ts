/*
 * Holds the state of the preset packs and the few actions that select a pack or drop resolved
 * ones. Creating the slice also hands its pack list to packTokens, which looks up tokens and
 * stream variants there.
 */
import type { PresetDocument } from '@shared/presets/document';
import type { PackVariantType, PresetPack } from '@shared/presets/packs/presetPack';
import { slicePatcher } from '../slicePatcher';
import type { GetState, SetState } from '../unifiedState';
import { registerPackSource } from './packTokens';

/** A pack with its presets loaded. It always has the default variant. */
export interface ResolvedPack extends Pick<PresetPack, 'id' | 'name' | 'tokens'> {
  variants: Partial<Record<PackVariantType, PresetDocument>>;
}

export interface PresetPacksSlice {
  packs: readonly PresetPack[];
  selectedPackId: string | null;
  resolvedPacks: ReadonlyMap<string, ResolvedPack>;
  isLoading: boolean;
  isInitialized: boolean;
  error: string | null;
  getPack(id: string): PresetPack | undefined;
  setSelectedPackId(id: string | null): void;
  invalidatePack(id: string): void;
  clearResolvedCaches(): void;
}

export function createPresetPacksSlice(set: SetState, get: GetState): PresetPacksSlice {
  const patch = slicePatcher(set, 'presetPacks');
  // The callback reads the packs at each call, so a replaced list is seen at once. It must not run
  // during creation, when the slice is not yet in the state.
  registerPackSource(() => get().presetPacks.packs);

  return {
    packs: [],
    selectedPackId: null,
    resolvedPacks: new Map(),
    isLoading: false,
    isInitialized: false,
    error: null,

    getPack: (id) => get().presetPacks.packs.find((pack) => pack.id === id),
    setSelectedPackId: (selectedPackId) => patch({ selectedPackId }),
    // Builds a new map instead of deleting in place, so that subscribers comparing references
    // notice the change.
    invalidatePack: (id) =>
      patch(({ resolvedPacks }) => ({
        resolvedPacks: new Map([...resolvedPacks].filter(([key]) => key !== id)),
      })),
    clearResolvedCaches: () => patch({ resolvedPacks: new Map() }),
  };
}
