/*
 * Draws the store's presets as a scrolling grid and swaps that grid for one preset's page when a
 * card is chosen. The catalog, the search text and the online state come from shared stores, while
 * the filters come from the parent. These narrow the presets to the found list, of which as many
 * cards are drawn as scrolling has called for. The scroll position is kept in a ref outside the
 * list, because the list leaves the DOM while a preset's page is open.
 */
import { countOf } from '@shared/utils/countOf';
import { SearchX, Store, WifiOff } from 'lucide-react';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { EmptyState, ErrorState, Heading, InlineNotice, LoadingState } from '@/components/ui';
import { useCardsAsScrolled } from '@/hooks/presetManager/useCardsAsScrolled';
import { loadFeatured, loadStoreCatalog } from '@/services/store/loadStore';
import { usePresetOrganization } from '@/stores/presetManager/presetOrganization';
import { useStoreCatalog } from '@/stores/store/storeCatalog';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { filterStorePresets, isStoreFiltered, type StoreFilters } from '@/utils/store/filterStorePresets';
import { FeaturedBanner } from './FeaturedBanner';
import { StoreCard } from './StoreCard';
import { StorePresetDetail } from './StorePresetDetail';

/** An empty store is one thing, and a store that cannot be seen another. */
function NothingToShow() {
  // Reached when the catalog holds no presets. Loading is tested first, since a store still being
  // fetched is also empty, and isLive then separates a store that is truly empty from one that was
  // not reached.
  const { isLoading, isLive } = useStoreCatalog();
  const isOnline = useOnlineStatusStore((status) => status.isOnline);

  if (isLoading) return <LoadingState label="Loading the store..." />;
  if (isLive) {
    return (
      <EmptyState
        icon={Store}
        title="The store is empty right now"
        description="New presets will appear here."
      />
    );
  }
  return isOnline ? (
    <ErrorState
      title="The store can't be reached"
      description="Your own presets are not affected."
      onRetry={() => void loadStoreCatalog()}
    />
  ) : (
    <EmptyState
      icon={WifiOff}
      title="You're offline"
      description="Connect to the internet to browse the store."
    />
  );
}

/**
 * Loads the catalog and the featured placements once on mount, then tries the catalog again when
 * the connection changes to online and there is still nothing to show.
 */
function useStoreContent(): void {
  const isOnline = useOnlineStatusStore((status) => status.isOnline);

  useEffect(() => {
    void loadStoreCatalog();
    void loadFeatured();
  }, []);
  useEffect(() => {
    // Reads the store at this moment instead of subscribing, so the effect follows the connection
    // alone. A catalog that already has presets, or is marked as loading, is left as it is.
    const { presets, isLoading } = useStoreCatalog.getState();
    if (isOnline && presets.length === 0 && !isLoading) void loadStoreCatalog();
  }, [isOnline]);
}

export function StoreTab({ filters }: { filters: StoreFilters }) {
  const { presets, heroBanner, staffPicks } = useStoreCatalog();
  const searchQuery = usePresetOrganization((state) => state.searchQuery);
  const isOnline = useOnlineStatusStore((status) => status.isOnline);
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const found = filterStorePresets(presets, filters, searchQuery);
  const { drawnCount, drawMore, startAfresh } = useCardsAsScrolled(found.length);
  useStoreContent();

  const listRef = useRef<HTMLDivElement>(null);
  const listTop = useRef(0);

  // A design's page takes the list's place, and leads back to where the list was.
  useLayoutEffect(() => {
    // Scrolled to 1200, then a card opened: the list unmounts but the ref keeps 1200, and going
    // back scrolls the new list there. A layout effect does this before the browser paints, so the
    // top of the list does not flash by.
    if (selectedId === null) listRef.current?.scrollTo({ top: listTop.current });
  }, [selectedId]);
  // Whoever searches or filters wants to see the list, from its top.
  useLayoutEffect(() => {
    // The ref has to be cleared as well as the element scrolled. If a preset's page is open there
    // is no list to scroll yet, and the effect above reads this 0 once the list is back. Filters
    // are compared by identity, so a caller must pass the same object until a filter really
    // changes.
    listTop.current = 0;
    listRef.current?.scrollTo({ top: 0 });
    startAfresh();
    setSelectedId(null);
  }, [searchQuery, filters]);

  const find = (id?: string) => presets.find((preset) => preset.id === id);
  // Looked up anew on each render. A chosen preset that has left the catalog gives undefined, and
  // the list is shown again. The returns below must stay after the hooks, which have to run on
  // every render.
  const selected = selectedId === null ? undefined : find(selectedId);
  if (selected) return <StorePresetDetail preset={selected} onBack={() => setSelectedId(null)} />;
  if (presets.length === 0) return <NothingToShow />;

  const isPlain = !isStoreFiltered(filters) && !searchQuery;
  // A hero banner takes precedence, with its first preset. Without one, the first preset flagged
  // as featured is used. The banner gets a details action when that preset is also in the catalog,
  // since the details page is found by id there.
  const featured = heroBanner ? heroBanner.presets[0] : presets.find((preset) => preset.featured);

  return (
    <div
      ref={listRef}
      onScroll={(event) => {
        listTop.current = event.currentTarget.scrollTop;
        drawMore(event);
      }}
      className="flex min-h-0 flex-1 flex-col gap-5 overflow-y-auto p-5 *:shrink-0"
    >
      {!isOnline && (
        <InlineNotice>You're browsing offline. Connect to add presets to your library.</InlineNotice>
      )}
      {isPlain && (heroBanner || featured) && (
        <FeaturedBanner
          placement={heroBanner}
          preset={featured}
          onViewDetails={find(featured?.id) && (() => setSelectedId(featured?.id ?? null))}
        />
      )}
      {isPlain && staffPicks && staffPicks.presets.length > 0 && (
        <section aria-label="Staff picks">
          <Heading level={4} as="h2">
            {staffPicks.title ?? 'Staff Picks'}
          </Heading>
          <ul className="-mx-5 mt-2.5 flex gap-4 overflow-x-auto px-5 pb-2">
            {staffPicks.presets.map((preset) => (
              <li key={preset.id} className="w-60 shrink-0">
                <StoreCard preset={preset} onViewDetails={setSelectedId} />
              </li>
            ))}
          </ul>
        </section>
      )}
      {found.length > 0 ? (
        <>
          <ul aria-label="Store presets" className="grid auto-rows-max grid-cols-3 gap-4">
            {found.slice(0, drawnCount).map((preset) => (
              <li key={preset.id}>
                <StoreCard preset={preset} onViewDetails={setSelectedId} />
              </li>
            ))}
          </ul>
          <p className="text-caption text-tertiary">{countOf(found.length, 'preset')}</p>
        </>
      ) : (
        <EmptyState
          icon={SearchX}
          title={searchQuery ? `No presets matching "${searchQuery}"` : 'No presets in this category'}
        />
      )}
    </div>
  );
}
