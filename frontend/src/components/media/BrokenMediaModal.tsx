/*
 * Offers three ways to deal with a media item whose file cannot be found: search nearby, pick the
 * file by hand, or remove the item from the library. Each runs through the same wrapper, which
 * closes the dialog only when the action resolves to true. One state value drives the buttons, so
 * searching and confirming a removal can't show at once.
 */
import type { MediaItem } from '@shared/media/mediaItem';
import { FolderOpen, Search, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { Button, Modal } from '@/components/ui';
import { browseForFile, removeBrokenItem, searchNearby } from '@/services/media/brokenMediaActions';

/** The ways out for an item whose file is gone. It closes when one of them has worked. */
export function BrokenMediaModal({ item, onClose }: { item: MediaItem; onClose(): void }) {
  // One value instead of two flags: starting a search while the removal question is open replaces
  // that question with the plain, disabled Remove button.
  const [state, setState] = useState<'idle' | 'searching' | 'confirming-delete'>('idle');
  const isSearching = state === 'searching';

  // Returns a click handler and runs nothing by itself, which is why search() has the extra pair
  // of brackets. A false result leaves the dialog open for another try.
  const attempt = (action: (item: MediaItem) => Promise<boolean>) => async () => {
    if (await action(item)) onClose();
  };

  async function search(): Promise<void> {
    setState('searching');
    await attempt(searchNearby)();
    // Reached after a search that found nothing too, so the other buttons become usable again.
    setState('idle');
  }

  return (
    <Modal
      open
      size="sm"
      onClose={onClose}
      title="File not found"
      description={<span className="block truncate">{item.name}</span>}
    >
      <div className="flex flex-col gap-2 pt-2">
        <Button icon={Search} loading={isSearching} onClick={search}>
          {isSearching ? 'Searching...' : 'Search nearby'}
        </Button>
        <Button variant="secondary" icon={FolderOpen} disabled={isSearching} onClick={attempt(browseForFile)}>
          Browse...
        </Button>

        {state === 'confirming-delete' ? (
          <div className="flex h-[2.5rem] items-center gap-2">
            <span className="flex-1 text-small">Remove permanently?</span>
            <Button size="sm" variant="danger" onClick={attempt(removeBrokenItem)}>
              Remove
            </Button>
            <Button size="sm" variant="secondary" onClick={() => setState('idle')}>
              Cancel
            </Button>
          </div>
        ) : (
          <Button
            variant="ghost"
            icon={Trash2}
            disabled={isSearching}
            onClick={() => setState('confirming-delete')}
            className="text-error"
          >
            Remove from library
          </Button>
        )}
      </div>
    </Modal>
  );
}
