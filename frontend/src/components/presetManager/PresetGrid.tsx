/*
 * Draws the user's library: the catalog from the preset store, narrowed and ordered by search,
 * sort and filter, as a scrolling grid behind a tile for creating a preset. The selection bar and
 * the cards both raise deletion requests as lists of ids, one dialog asks about them, and
 * `exitingIds` marks the cards that sink away. Loading, failure and an empty result each take the
 * place of the whole grid.
 */
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { countOf } from '@shared/utils/countOf';
import { LibraryBig, Plus, SearchX, Store, TriangleAlert } from 'lucide-react';
import { useMemo } from 'react';
import { Button, ConfirmDialog, cn, EmptyState, Icon, LoadingState, useLastDefined } from '@/components/ui';
import { useCardsAsScrolled } from '@/hooks/presetManager/useCardsAsScrolled';
import { usePresetBatchLoader } from '@/hooks/presetManager/usePresetBatchLoader';
import { usePresetDeletion } from '@/hooks/presetManager/usePresetDeletion';
import type { PresetBatchLoader } from '@/services/presetManager/presetBatchLoader';
import { areAccountsOn } from '@/stores/account/accountStore';
import { usePresetManagerModal } from '@/stores/presetManager/presetManagerModal';
import { usePresetOrganization } from '@/stores/presetManager/presetOrganization';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { deletionMessage } from '@/utils/presetManager/deletionMessage';
import { isListedPreset, type LibraryFilter, libraryPresetList } from '@/utils/presetManager/libraryList';
import { CreatePresetMenu } from './CreatePresetMenu';
import { PresetCard } from './card/PresetCard';
import { SelectionBar } from './SelectionBar';

/**
 * Caps the entrance delay. The card at index 3 waits three stagger steps, but those at 11 and at
 * 40 both wait eleven, so cards drawn far down the list don't appear ever later.
 */
const LAST_STAGGERED_CARD = 11;

function CreatePresetTile() {
  return (
    <CreatePresetMenu
      ariaLabel="Create new preset"
      trigger={(props) => (
        <button
          {...props}
          type="button"
          className="flex size-full min-h-40 flex-col items-center justify-center gap-3 rounded-md border border-dashed border-strong text-small font-medium text-secondary transition hover:bg-hover hover:text-primary aria-expanded:border-focus aria-expanded:bg-accent-soft aria-expanded:text-accent-text"
        >
          <span className="grid size-11 place-items-center rounded-full bg-current/10">
            <Icon icon={Plus} size={20} />
          </span>
          Create New Look
        </button>
      )}
    />
  );
}

/** The built-in presets are always there, so a list is only ever empty for its search or its filter. */
function NoPresetsFound() {
  const { searchQuery, clearSearch } = usePresetOrganization();
  const showStore = () => usePresetManagerModal.getState().setActiveTab('premium');
  // The hook stands before `!searchQuery` so that it runs on every render; behind it, a search
  // would skip the hook and break React's fixed hook order. A filter that hides everything in a
  // library with listed presets still reads as "No presets found".
  const isLibraryEmpty = usePresetStore((state) => !state.catalog.some(isListedPreset)) && !searchQuery;

  return (
    <EmptyState
      icon={isLibraryEmpty ? LibraryBig : SearchX}
      title={isLibraryEmpty ? 'Your library is empty' : 'No presets found'}
      action={
        searchQuery ? (
          <Button variant="secondary" size="sm" onClick={clearSearch}>
            Clear search
          </Button>
        ) : (
          areAccountsOn() && (
            <Button size="sm" icon={Store} onClick={showStore}>
              Browse the store
            </Button>
          )
        )
      }
      className="flex-1"
    />
  );
}

interface PresetCardsProps {
  presets: readonly CatalogEntry[];
  loader: PresetBatchLoader;
  /**
   * These ids may still be in `presets`, and their cards play the leaving animation. While there
   * are any, no card gets a delay; otherwise a leaving card at index 8 would wait eight steps
   * before it moved.
   */
  exitingIds: readonly string[];
  /**
   * Turns the entrance animation off. The list is keyed by the query, so each change to it mounts
   * the cards anew, and they would all rise in again as the user types.
   */
  isSearching: boolean;
  onDelete(ids: string[]): void;
}

function PresetCards({ presets, loader, exitingIds, isSearching, onDelete }: PresetCardsProps) {
  // Just the first `drawnCount` presets are rendered, and scrolling asks for more. The create tile
  // stands outside the slice and doesn't count towards it.
  const { drawnCount, drawMore } = useCardsAsScrolled(presets.length);

  return (
    <ul
      aria-label="Presets"
      onScroll={drawMore}
      className="grid min-h-0 flex-1 auto-rows-max grid-cols-3 gap-4 overflow-y-auto p-5"
    >
      <li>
        <CreatePresetTile />
      </li>
      {presets.slice(0, drawnCount).map((preset, index) => (
        <li
          key={preset.id}
          className={cn(
            exitingIds.includes(preset.id) ? 'animate-sink-out' : !isSearching && 'animate-rise-in',
          )}
          style={
            exitingIds.length > 0
              ? undefined
              : { animationDelay: `calc(${Math.min(index, LAST_STAGGERED_CARD)} * var(--stagger-list))` }
          }
        >
          <PresetCard preset={preset} loader={loader} onDelete={onDelete} />
        </li>
      ))}
    </ul>
  );
}

export function PresetGrid({ filter }: { filter: LibraryFilter }) {
  const catalog = usePresetStore((state) => state.catalog);
  const isInitialized = usePresetStore((state) => state.isInitialized);
  const error = usePresetStore((state) => state.error);
  const { searchQuery, sortBy, sortDirection, selectedPresets, clearSelection } = usePresetOrganization();
  // A request opens the dialog while it isn't null. The dialog's message reads the timeline's
  // slides through `getState`, so a change to a slide doesn't redraw the grid.
  const { exitingIds, ...deletion } = usePresetDeletion();
  // Title and message follow the last request, because the current one is null again once the
  // dialog closes. The empty list stands in before the first request.
  const requested = useLastDefined(deletion.request) ?? [];
  // A single preset is asked about by name, so one called Dawn gives "Delete “Dawn”?". Several
  // ids, or one that the catalog doesn't hold, fall back to a count.
  const only = requested.length === 1 ? catalog.find(({ id }) => id === requested[0]) : undefined;
  const subject = only ? `“${only.name}”` : countOf(requested.length, 'preset');
  // The grid makes one loader and hands it to all its cards, so that they register their documents
  // in the same place.
  const loader = usePresetBatchLoader();

  // Keeps the same array until the catalog or one of the choices changes, so selecting a card
  // doesn't filter and sort the library again.
  const presets = useMemo(
    () => libraryPresetList(catalog, { searchQuery, sortBy, sortDirection, filter }),
    [catalog, searchQuery, sortBy, sortDirection, filter],
  );

  // Comes before the check for an empty list, which would otherwise tell the user that nothing was
  // found while the catalog is still loading. The early returns follow the last hook, as React
  // requires.
  if (!isInitialized) return <LoadingState label="Loading presets..." className="flex-1" />;
  if (error) {
    return (
      <EmptyState
        icon={TriangleAlert}
        title="We couldn’t load your presets. Close Orvane and open it again."
        className="flex-1"
      />
    );
  }
  if (presets.length === 0) return <NoPresetsFound />;

  return (
    <>
      <SelectionBar
        selectedCount={selectedPresets.size}
        onDelete={() => deletion.requestDelete([...selectedPresets])}
        onClearSelection={clearSelection}
      />
      {/* Another view of the library starts at its top. */}
      <PresetCards
        key={`${searchQuery}/${sortBy}/${sortDirection}/${filter}`}
        presets={presets}
        loader={loader}
        exitingIds={exitingIds}
        isSearching={searchQuery !== ''}
        onDelete={deletion.requestDelete}
      />

      <div className="flex h-10 shrink-0 items-center border-t pr-3 pl-5 text-caption text-tertiary">
        {countOf(presets.length, 'preset')}
      </div>

      <ConfirmDialog
        isOpen={deletion.request !== null}
        layer="high"
        isDestructive
        title={`Delete ${subject}?`}
        message={deletionMessage(requested, useUnifiedStore.getState().timeline.slides.values(), catalog)}
        confirmLabel="Delete"
        onConfirm={deletion.confirm}
        onCancel={deletion.cancel}
      />
    </>
  );
}
