import { isFailure } from '@shared/bridge/contract';
import { notifyInfo } from '@/stores/notifications/notify';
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

/** The media library as the page sees it. The main process holds the truth, and pushes its changes. */
export function createMediaSlice(set: SetState, get: GetState): MediaSlice {
  const patch = slicePatcher(set, 'media');
  registerSliceReset(() => patch(INITIAL_STATE));

  const updateMedia = (id: string, fields: Partial<PageMediaItem>) =>
    patch(({ items }) =>
      items.some((item) => item.id === id)
        ? { items: items.map((item) => (item.id === id ? { ...item, ...fields } : item)) }
        : null,
    );

  const removeMultipleMedia = (ids: readonly string[]) => {
    const removed = new Set(ids);
    patch(({ items }) => ({ items: items.filter((item) => !removed.has(item.id)) }));
  };

  function setBroken(id: string, isBroken: boolean): void {
    const { brokenIds } = get().media;
    if (brokenIds.has(id) === isBroken) return;

    patch({ brokenIds: isBroken ? new Set([...brokenIds, id]) : brokenIds.difference(new Set([id])) });
    updateMedia(id, { broken: isBroken || undefined });
  }

  async function loadFromDisk(): Promise<void> {
    try {
      const items = await window.mediaAPI.listMedia();
      if (isFailure(items)) throw new Error(items.error);

      patch(({ brokenIds }) => ({ items: withBroken(items, brokenIds), itemsLoaded: true }));
      if ((await window.mediaAPI.consumeLibraryResetNotice()) === true)
        notifyInfo('Photos and videos were updated for this version.');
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
      setBroken(added.id, false);
      patch(({ items }) => ({ items: [...items.filter((item) => item.id !== added.id), added] }));
    },
    removeMedia: (id) => removeMultipleMedia([id]),
    clearAllMedia: () => patch({ items: [] }),
    setSearchQuery: (searchQuery) => patch({ searchQuery }),
    setFilterType: (filterType) => patch({ filterType }),
    setSortBy: (sortBy) => patch({ sortBy }),
    setVideoLoopBehavior: (id, loopVideo) => updateMedia(id, { loopVideo }),
    setObjectPosition: (id, objectPosition) => updateMedia(id, { objectPosition }),
    getFilteredMedia: () => filterMediaItems(get().media.items, get().media),
    getMediaById: (id) => get().media.items.find((item) => item.id === id),
    getMediaByType: (type) => get().media.items.filter((item) => item.type === type),
    applyThumbnailReady: (mediaId, thumbRelPath) => updateMedia(mediaId, { thumbRelPath }),
    applyProxyReady: (mediaId, proxyRelPath) => updateMedia(mediaId, { proxyRelPath }),
    applyMetaChanged: ({ mediaId, ...fields }) => updateMedia(mediaId, fields),

    applyNormalized: ({ mediaId, relPath, ext, state, proxyRelPath }) =>
      updateMedia(mediaId, {
        ...(relPath && { relPath }),
        ...(ext && { ext }),
        normalizeState: state,
        proxyRelPath: proxyRelPath || undefined,
      }),
  };
}
