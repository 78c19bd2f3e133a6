import type { FeaturedPlacement, StorePreset } from '@cloud/store';
import { create } from 'zustand';

interface StoreCatalogState {
  presets: readonly StorePreset[];
  isLoading: boolean;
  /** False while the list is only what was last seen of the store, or nothing. */
  isLive: boolean;
  heroBanner?: FeaturedPlacement;
  staffPicks?: FeaturedPlacement;
  /** The designs that are being added. An install goes on when its card has gone. */
  installing: ReadonlySet<string>;
}

/** What the preset store offers, as the page last heard. */
export const useStoreCatalog = create<StoreCatalogState>(() => ({
  presets: [],
  isLoading: true,
  isLive: false,
  installing: new Set(),
}));
