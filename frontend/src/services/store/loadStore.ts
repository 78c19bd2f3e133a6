/*
 * Fills the store catalog state from two sources that load and fail separately: the presets
 * through the app bridge, and the featured placements over HTTP. The featured answer is written to
 * localStorage as it arrives and read back when a later request fails. Fresh or saved, it passes
 * the schema before it reaches the state.
 */
import { STORE_FEATURED_PATH, storeFeaturedSchema } from '@cloud/store';
import { errorName } from '@shared/utils/errorName';
import { useStoreCatalog } from '@/stores/store/storeCatalog';
import { createRendererLogger } from '@/utils/logger';

const FEATURED_KEY = 'orvane-store-featured';
const FEATURED_LIMIT_MS = 10_000;

const logger = createRendererLogger('Store');

export async function loadStoreCatalog(): Promise<void> {
  const { setState } = useStoreCatalog;
  setState({ isLoading: true });

  try {
    const { presets, fromCache } = await window.appAPI.store.fetchCatalog();
    // An empty answer still counts as live when it is fresh. Zero presets from the cache give
    // `isLive` false, three from the cache give true.
    setState({ presets, isLive: presets.length > 0 || !fromCache });
  } catch (error) {
    logger.error('Failed to fetch store catalog', error);
    setState({ isLive: false });
  }
  setState({ isLoading: false });
}

/** The browser keeps the answer with its tag, and asks only whether it has changed. */
async function fetchFeatured(): Promise<unknown> {
  const address = `${window.appAPI.cloudSettings?.webApiUrl}${STORE_FEATURED_PATH}?platform=desktop`;
  const response = await fetch(address, { signal: AbortSignal.timeout(FEATURED_LIMIT_MS) });
  if (!response.ok) throw new Error(`Featured API returned ${response.status}`);

  const featured: unknown = await response.json();
  // Saved before it is checked, which is why `loadFeatured` has to validate what it reads back
  // too.
  saveFeatured(featured);
  return featured;
}

function saveFeatured(featured: unknown): void {
  try {
    localStorage.setItem(FEATURED_KEY, JSON.stringify(featured));
  } catch {
    // The storage is full. The next visit asks again.
  }
}

function readSavedFeatured(): unknown {
  try {
    return JSON.parse(localStorage.getItem(FEATURED_KEY) ?? 'null');
  } catch {
    return null;
  }
}

/** Without the store, what it featured last is shown; without that either, nothing is. */
export async function loadFeatured(): Promise<void> {
  const featured = await fetchFeatured().catch((error: unknown) => {
    logger.warn('Failed to fetch featured content', errorName(error));
    return readSavedFeatured();
  });
  // An answer that does not fit the schema, or a null from an empty storage, leaves both
  // placements undefined.
  const { hero_banner: heroBanner, staff_picks: staffPicks } =
    storeFeaturedSchema.safeParse(featured).data?.placements ?? {};
  useStoreCatalog.setState({ heroBanner, staffPicks });
}
