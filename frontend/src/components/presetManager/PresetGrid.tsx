import { countOf } from '@shared/utils/countOf';
import { sleep } from '@shared/utils/sleep';
import { Plus, SearchX, Trash2, TriangleAlert } from 'lucide-react';
import { useMemo, useState } from 'react';
import { Button, ConfirmDialog, cn, EmptyState, Icon, LoadingState, useLastDefined } from '@/components/ui';
import { deletePresets } from '@/services/presetManager/presetActions';
import { usePresetOrganization } from '@/stores/presetManager/presetOrganization';
import { usePresetStore } from '@/stores/presets/presetStore';
import { type LibraryFilter, libraryPresetList } from '@/utils/presetManager/libraryList';
import { CreatePresetMenu } from './CreatePresetMenu';
import { PresetCard } from './card/PresetCard';

const EXIT_MS = 250;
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

/** Takes the place of the count, so that the cards stay where they are while they are being selected. */
function SelectionBar({ onDelete }: { onDelete(ids: string[]): void }) {
  const { selectedPresets, clearSelection } = usePresetOrganization();

  return (
    <div
      role="toolbar"
      aria-label="Selected presets"
      className="flex flex-1 animate-fade-in items-center gap-2"
    >
      <span className="mr-auto text-control font-medium text-primary">{selectedPresets.size} selected</span>
      <Button variant="ghost" size="sm" onClick={clearSelection}>
        Clear selection
      </Button>
      <Button variant="danger" size="sm" icon={Trash2} onClick={() => onDelete([...selectedPresets])}>
        Delete
      </Button>
    </div>
  );
}

function NoPresetsFound() {
  const { searchQuery, setSearchQuery } = usePresetOrganization();
  const clearSearch = (
    <Button variant="secondary" size="sm" onClick={() => setSearchQuery('')}>
      Clear search
    </Button>
  );

  return (
    <EmptyState
      icon={SearchX}
      title="No presets found"
      action={searchQuery && clearSearch}
      className="flex-1"
    />
  );
}

export function PresetGrid({ filter }: { filter: LibraryFilter }) {
  const catalog = usePresetStore((state) => state.catalog);
  const isInitialized = usePresetStore((state) => state.isInitialized);
  const error = usePresetStore((state) => state.error);
  const { searchQuery, sortBy, selectedPresets } = usePresetOrganization();
  const [deleteRequest, setDeleteRequest] = useState<string[] | null>(null);
  const [exitingIds, setExitingIds] = useState<string[]>([]);
  const deleteCount = useLastDefined(deleteRequest)?.length;

  const presets = useMemo(
    () => libraryPresetList(catalog, { searchQuery, sortBy, filter }),
    [catalog, searchQuery, sortBy, filter],
  );

  async function confirmDeletion() {
    if (!deleteRequest) return;

    setDeleteRequest(null);
    setExitingIds(deleteRequest);
    await sleep(EXIT_MS);
    await deletePresets(deleteRequest);
    setExitingIds([]);
  }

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
      <ul
        // Another view of the library starts at its top.
        key={`${searchQuery}/${sortBy}/${filter}`}
        aria-label="Presets"
        className="grid min-h-0 flex-1 auto-rows-max grid-cols-3 gap-4 overflow-y-auto p-5"
      >
        <li>
          <CreatePresetTile />
        </li>
        {presets.map((preset, index) => (
          <li
            key={preset.id}
            className={cn(
              exitingIds.includes(preset.id) ? 'animate-sink-out' : !searchQuery && 'animate-rise-in',
            )}
            style={
              exitingIds.length > 0
                ? undefined
                : { animationDelay: `calc(${Math.min(index, LAST_STAGGERED_CARD)} * var(--stagger-list))` }
            }
          >
            <PresetCard preset={preset} onDelete={setDeleteRequest} />
          </li>
        ))}
      </ul>

      <div className="flex h-12 shrink-0 items-center border-t pr-3 pl-5 text-caption text-tertiary">
        {selectedPresets.size > 0 ? (
          <SelectionBar onDelete={setDeleteRequest} />
        ) : (
          countOf(presets.length, 'preset')
        )}
      </div>

      <ConfirmDialog
        isOpen={deleteRequest !== null}
        layer="high"
        isDestructive
        title={deleteCount === 1 ? 'Delete preset?' : `Delete ${deleteCount} presets?`}
        message="This action cannot be undone."
        confirmLabel="Delete"
        onConfirm={confirmDeletion}
        onCancel={() => setDeleteRequest(null)}
      />
    </>
  );
}
