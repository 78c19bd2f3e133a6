/*
 * Shows the library media that match the search as a two-column grid. A click on a tile hands the
 * item to handleMediaSelected, and the trash button asks before it deletes. One state value,
 * itemToDelete, drives that question: setting it opens the dialog, and either answer clears it
 * again.
 */
import type { MediaItem } from '@shared/media/mediaItem';
import { ImageIcon, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { Button, ConfirmDialog, EmptyState, IconButton, useLastDefined } from '@/components/ui';
import { useLibraryMedia } from '@/hooks/editor/useLibraryMedia';
import { handleMediaSelected } from '@/services/editor/media/pickMedia';
import { deleteFromLibrary } from '@/services/library/libraryDeleteService';
import { MediaRows, MediaTile } from './MediaRows';

export function EditorMediaGrid({
  searchQuery,
  onUploadClick,
}: {
  searchQuery: string;
  onUploadClick(): void;
}) {
  const items = useLibraryMedia(searchQuery);
  const [itemToDelete, setItemToDelete] = useState<MediaItem>();
  // itemToDelete is undefined as soon as the dialog is told to close, so the title takes the name
  // from here and keeps it while the dialog goes away.
  const questioned = useLastDefined(itemToDelete);

  // The delete is started and not awaited, so the dialog closes at once, whatever the outcome.
  function confirmDelete() {
    if (itemToDelete) void deleteFromLibrary('media', [itemToDelete.id]);
    setItemToDelete(undefined);
  }

  // With a search text, an empty list means that nothing matched; without one there is no media to
  // show, so just that case offers an upload.
  const emptyState = searchQuery ? (
    <EmptyState icon={ImageIcon} title={`No media matches "${searchQuery}"`} />
  ) : (
    <EmptyState
      icon={ImageIcon}
      title="No media uploaded yet"
      action={
        <Button size="sm" variant="secondary" onClick={onUploadClick}>
          Upload your first file
        </Button>
      }
    />
  );

  // The trash button is a sibling of the tile, since a button must not sit inside another. It is
  // transparent rather than removed, so it can still take keyboard focus, which then makes it
  // visible.
  return (
    <div data-tour="preseteditor.backgrounds-media-grid" className="flex min-h-0 flex-1 flex-col">
      {items.length === 0 ? (
        emptyState
      ) : (
        <MediaRows items={items} columns={2}>
          {(item) => (
            <div key={item.id} className="group relative">
              <MediaTile
                item={item}
                aria-label={`Add ${item.name} to canvas`}
                onClick={() => void handleMediaSelected(item)}
              />
              <IconButton
                icon={Trash2}
                size="xs"
                variant="filled"
                label={`Delete ${item.name}`}
                title="Delete from library"
                onClick={() => setItemToDelete(item)}
                className="absolute top-1 left-1 opacity-0 group-hover:opacity-100 group-has-focus-visible:opacity-100"
              />
            </div>
          )}
        </MediaRows>
      )}

      <ConfirmDialog
        isOpen={itemToDelete !== undefined}
        isDestructive
        layer="high"
        title={`Delete "${questioned?.name}"?`}
        message="Presets that use this media will show broken backgrounds."
        confirmLabel="Delete"
        onConfirm={confirmDelete}
        onCancel={() => setItemToDelete(undefined)}
      />
    </div>
  );
}
