/*
 * Keeps the page's copy of the media library in step with the main process. Listings replace the
 * whole list, while pushes and page actions change single items through `changeList`. A listing
 * takes time, so each change made meanwhile is also recorded and replayed on its answer. Marks for
 * missing files live in `brokenIds`, apart from the items, and are put back on after each listing.
 */
import { isFailure } from '@shared/bridge/contract';
import { notify } from '@/stores/notifications/notify';
import { reportLabelledError } from '@/utils/errorReporting';
import { slicePatcher } from '../slicePatcher';
import { registerSliceReset } from '../sliceResets';
import type { GetState, SetState } from '../unifiedState';
import { createMediaDisplayActions } from './mediaDisplayActions';
import { filterMediaItems } from './mediaItems';
import type { MediaSlice, PageMediaItem } from './mediaState';

const INITIAL_STATE = {
  items: [],
  itemsLoaded: false,
  brokenIds: new Set<string>(),
  searchQuery: '',
  filterType: 'all',
  sortBy: 'date',
} satisfies Partial<MediaSlice>;

const withBroken = (items: PageMediaItem[], brokenIds: ReadonlySet<string>): PageMediaItem[] =>
  items.map((item) => (brokenIds.has(item.id) ? { ...item, broken: true } : item));

/**
 * May run twice, on the present list and on the answer of a listing, so it must work from its
 * argument alone and leave that array unchanged.
 */
type ListChange = (items: PageMediaItem[]) => PageMediaItem[];

/** The media library as the page sees it. The main process holds the truth, and pushes its changes. */
export function createMediaSlice(set: SetState, get: GetState): MediaSlice {
  const patch = slicePatcher(set, 'media');
  registerSliceReset(() => patch(INITIAL_STATE));

  /** For each listing under way, oldest first, what has changed since it was asked for. Its answer may lack that. */
  const listings: ListChange[][] = [];

  function changeList(change: ListChange): void {
    // Recorded even if it alters nothing now, because the item may be in the answer that is still
    // to come.
    for (const changes of listings) changes.push(change);
    patch(({ items }) => {
      // A change that hands back the same array has nothing to patch.
      const changed = change(items);
      return changed === items ? null : { items: changed };
    });
  }

  const updateMedia = (id: string, fields: Partial<PageMediaItem>) =>
    changeList((items) =>
      items.some((item) => item.id === id)
        ? items.map((item) => (item.id === id ? { ...item, ...fields } : item))
        : items,
    );

  const removeMultipleMedia = (ids: readonly string[]) => {
    const removed = new Set(ids);
    changeList((items) => items.filter((item) => !removed.has(item.id)));
  };

  function setBroken(id: string, isBroken: boolean): void {
    const { brokenIds } = get().media;
    // Spares the store a new set and a new list when the mark is already right.
    if (brokenIds.has(id) === isBroken) return;

    // A new set each time, so that readers comparing by reference notice the change.
    patch({ brokenIds: isBroken ? new Set([...brokenIds, id]) : brokenIds.difference(new Set([id])) });
    updateMedia(id, { broken: isBroken || undefined });
  }

  async function listLibrary(): Promise<void> {
    const changes: ListChange[] = [];
    // Registered before the request goes out, so no change falls between the two.
    listings.push(changes);

    try {
      const listed = await window.mediaAPI.listMedia();
      if (isFailure(listed)) throw new Error(listed.error);
      // One that was asked for later has been answered already.
      if (!listings.includes(changes)) return;

      // Drops the older listings. With A and B under way and B answered first, A is removed here,
      // and its own answer then stops at the check above.
      listings.splice(0, listings.indexOf(changes));
      // Replays the changes in the order they were made: an item added and then removed stays
      // removed.
      const items = changes.reduce((items, change) => change(items), listed);
      patch(({ brokenIds }) => ({ items: withBroken(items, brokenIds), itemsLoaded: true }));
    } finally {
      // Also runs after a failure, so changes are no longer collected for it. The check matters:
      // for a listing already dropped, `indexOf` gives -1, and `splice` would take out the last of
      // the others.
      if (listings.includes(changes)) listings.splice(listings.indexOf(changes), 1);
    }
  }

  async function loadFromDisk(): Promise<void> {
    try {
      await listLibrary();
      // Asked after a listing that succeeded, so a failed one does not use up the notice.
      if ((await window.mediaAPI.consumeLibraryResetNotice()) === true)
        notify.info('Photos and videos were updated for this version.');
    } catch (error) {
      reportLabelledError('MediaSlice.loadFromDisk', error);
    }
  }

  // The store is also built where there is no bridge.
  window.mediaAPI?.onThumbnailReady(({ mediaId, thumbRelPath }) =>
    get().media.applyThumbnailReady(mediaId, thumbRelPath),
  );
  window.mediaAPI?.onMediaArrived((item) => get().media.addMedia(item));
  window.mediaAPI?.onMetaChanged((change) => get().media.applyMetaChanged(change));
  window.mediaAPI?.onNormalized((change) => get().media.applyNormalized(change));
  window.mediaAPI?.onProxyReady(({ mediaId, proxyRelPath }) =>
    get().media.applyProxyReady(mediaId, proxyRelPath),
  );

  return {
    ...INITIAL_STATE,
    ...createMediaDisplayActions(get),
    loadFromDisk,
    setBroken,
    updateMedia,
    removeMultipleMedia,
    addMedia(added) {
      // Clears the missing mark, or the next listing would put it back on.
      setBroken(added.id, false);
      // An item with the same id is replaced, and the new one goes to the end.
      changeList((items) => [...items.filter((item) => item.id !== added.id), added]);
    },
    removeMedia: (id) => removeMultipleMedia([id]),
    // Goes through `changeList`, so a listing under way cannot bring the old items back.
    clearAllMedia: () => changeList(() => []),
    setSearchQuery: (searchQuery) => patch({ searchQuery }),
    setFilterType: (filterType) => patch({ filterType }),
    setSortBy: (sortBy) => patch({ sortBy }),
    setVideoLoopBehavior: (id, loopVideo) => updateMedia(id, { loopVideo }),
    setObjectPosition: (id, objectPosition) => updateMedia(id, { objectPosition }),
    // The slice itself serves as the view, since it carries the search, the filter and the sort
    // key.
    getFilteredMedia: () => filterMediaItems(get().media.items, get().media),
    getMediaById: (id) => get().media.items.find((item) => item.id === id),
    getMediaByType: (type) => get().media.items.filter((item) => item.type === type),
    applyThumbnailReady: (mediaId, thumbRelPath) => updateMedia(mediaId, { thumbRelPath }),
    applyProxyReady: (mediaId, proxyRelPath) => updateMedia(mediaId, { proxyRelPath }),
    applyMetaChanged: ({ mediaId, ...fields }) => updateMedia(mediaId, fields),

    // A missing path or extension keeps the item's own, but a missing proxy clears the old one.
    applyNormalized: ({ mediaId, relPath, ext, state, proxyRelPath }) =>
      updateMedia(mediaId, {
        ...(relPath && { relPath }),
        ...(ext && { ext }),
        normalizeState: state,
        proxyRelPath: proxyRelPath || undefined,
      }),
  };
}
