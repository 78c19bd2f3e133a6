/*
 * Runs the modal in which one media item is chosen for the editor. The mediaPicker request in the
 * editor store controls it: the modal is open while the request is not null, and close sets it
 * back to null. MediaPicker keeps the search, filter and marked item in local state, and a double
 * click or the Select button passes the choice to handleMediaSelected.
 */
import type { MediaItem, MediaType } from '@shared/media/mediaItem';
import { countOf } from '@shared/utils/countOf';
import { Check, Film, ImageIcon, X } from 'lucide-react';
import { useState } from 'react';
import {
  Button,
  cn,
  EmptyState,
  Icon,
  IconButton,
  Modal,
  PanelHeader,
  SearchField,
  SegmentedControl,
  type SegmentedOption,
  useLastDefined,
} from '@/components/ui';
import { useLibraryMedia } from '@/hooks/editor/useLibraryMedia';
import { handleMediaSelected } from '@/services/editor/media/pickMedia';
import { type MediaPickerRequest, useEditorStore } from '@/stores/editor/editorStore';
import { MediaRows, MediaTile } from './MediaRows';

const TITLE = 'Select Media';

type Filter = MediaType | 'all';

/**
 * Requests say image where media items say photo, so the kind is translated before it serves as a
 * filter: a request for image lists items of type photo.
 */
const FILTER_OF_KIND = { all: 'all', image: 'photo', video: 'video' } as const;

const FILTERS: SegmentedOption<Filter>[] = [
  { value: 'all', label: 'All' },
  { value: 'photo', label: 'Images', icon: ImageIcon },
  { value: 'video', label: 'Videos', icon: Film },
];

/**
 * setState merges, so the rest of the editor store stays as it is.
 */
const close = () => useEditorStore.setState({ mediaPicker: null });

function MediaPicker({ type }: Pick<MediaPickerRequest, 'type'>) {
  const [search, setSearch] = useState('');
  const [selected, setSelected] = useState<MediaItem>();
  // The initial value is read on mount alone, so a later change of type would not reach it; the
  // key set in MediaPickerDialog takes care of that. For image or video the filter control is not
  // drawn, so the filter stays on that kind.
  const [filter, setFilter] = useState<Filter>(FILTER_OF_KIND[type]);
  const items = useLibraryMedia(search, filter);

  // Does nothing when no item is given. The promise is not awaited, so the click handlers return
  // at once.
  const choose = (item: MediaItem | undefined) => item && void handleMediaSelected(item);

  return (
    <>
      <PanelHeader title={TITLE} className="h-13">
        {type === 'all' && (
          <SegmentedControl
            ariaLabel="Kind of media"
            dataTour="preseteditor.mediapicker-filter"
            options={FILTERS}
            value={filter}
            onChange={setFilter}
          />
        )}
        <IconButton
          icon={X}
          size="sm"
          label="Close"
          data-tour="preseteditor.mediapicker-close"
          onClick={close}
        />
      </PanelHeader>
      <SearchField
        placeholder="Search media..."
        data-tour="preseteditor.mediapicker-search"
        value={search}
        onChange={setSearch}
        className="mx-3 mt-3"
      />

      {items.length === 0 ? (
        <EmptyState
          icon={ImageIcon}
          title="No media found"
          description={
            search
              ? `No media matches "${search}". Try a different search.`
              : 'Import videos and images from the Media Browser to use them here.'
          }
        />
      ) : (
        <MediaRows items={items} columns={4}>
          {(item) => {
            // Compared by id, so the mark survives if the library hands out a new object for the
            // same item.
            const isSelected = item.id === selected?.id;

            // A double click fires onClick first, so the tile is already marked when choose runs.
            return (
              <MediaTile
                key={item.id}
                item={item}
                aria-pressed={isSelected}
                onClick={() => setSelected(item)}
                onDoubleClick={() => choose(item)}
                className={cn('group', isSelected && 'ring-2 ring-focus hover:ring-focus')}
              >
                <span
                  className={cn(
                    'absolute top-1.5 left-1.5 grid size-5 place-items-center rounded-full text-on-color transition-opacity',
                    isSelected
                      ? 'bg-accent'
                      : 'border-2 bg-screen/40 border-current opacity-0 group-hover:opacity-100 group-focus-visible:opacity-100',
                  )}
                >
                  {isSelected && <Icon icon={Check} size={12} />}
                </span>
              </MediaTile>
            );
          }}
        </MediaRows>
      )}

      <div className="flex h-13 shrink-0 items-center gap-2 border-t px-3.5">
        <span className="flex-1 text-caption text-tertiary">
          {selected ? '1 item selected' : countOf(items.length, 'item')}
        </span>
        <Button size="sm" variant="secondary" onClick={close}>
          Cancel
        </Button>
        <Button
          size="sm"
          data-tour="preseteditor.mediapicker-select"
          disabled={!selected}
          onClick={() => choose(selected)}
        >
          Select
        </Button>
      </div>
    </>
  );
}

export function MediaPickerDialog() {
  const request = useEditorStore((state) => state.mediaPicker);
  // The picker is drawn from this value and not from request, which is null as soon as the dialog
  // is told to close.
  const shown = useLastDefined(request);

  // The key changes with the kind or the target node, which remounts MediaPicker with an empty
  // search, nothing marked and the right filter. Going from an all request with Videos chosen to
  // an image request changes the first part of the key, so the filter starts at photo instead of
  // staying at video.
  return (
    <Modal
      bare
      open={request !== null}
      onClose={close}
      layer="high"
      aria-label={TITLE}
      className="h-130 max-h-[85vh] max-w-180"
    >
      {shown && <MediaPicker key={`${shown.type}:${shown.targetNodeId}`} type={shown.type} />}
    </Modal>
  );
}
