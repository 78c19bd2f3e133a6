/*
 * Builds the rows of the media grid from two sources, the items on disk and those only in the
 * cloud. Both are passed on twice, as whole lists and as filtered ones, together with the folder
 * state. The rows are memoized, so every input has to keep its identity until it really changes.
 */
import { isHiddenFromChurch } from '@shared/media/mediaOrigin';
import type { CloudOnlyItem } from '@shared/sync/media';
import { useDeferredValue, useMemo } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { LabelFilter } from '@/hooks/library/useLabelFilter';
import { mediaGridRows, searchCloudItems } from '@/services/media/mediaGridRows';
import { getGridColumns, useMediaPanelStore } from '@/stores/library/mediaPanelStore';
import { useMediaFoldersStore } from '@/stores/media/mediaFoldersStore';
import { filterMediaItems } from '@/stores/media/mediaItems';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** The Media tab's grid, after its search, sort order, labels and open folder. */
export function useMediaGridRows(cloud: readonly CloudOnlyItem[], applyLabels: LabelFilter['apply']) {
  const { items, filterType, sortBy, searchQuery: typed } = useUnifiedStore((state) => state.media);
  // Typing stays responsive while the rows follow a moment later. The hook returns this deferred
  // query, so it matches the rows.
  const searchQuery = useDeferredValue(typed);
  const searching = searchQuery.trim() !== '';
  const columns = useMediaPanelStore(getGridColumns);

  // The selector builds a new object on each call. The shallow comparison keeps the old one while
  // its fields are the same, without which the rows would be rebuilt at each render.
  const view = useMediaFoldersStore(
    useShallow(({ ready, folders, folderIdByLocalId, folderIdByMediaId, currentFolderId }) => ({
      ready,
      folders,
      folderIdByLocalId,
      folderIdByMediaId,
      currentFolderId,
    })),
  );

  const rows = useMemo(() => {
    const all = { disk: items.filter((item) => !isHiddenFromChurch(item)), cloud };
    // Cloud items appear only under the filter 'all'; any other type leaves their list empty.
    const filtered = {
      disk: applyLabels(filterMediaItems(items, { searchQuery, filterType, sortBy })),
      cloud: applyLabels(filterType === 'all' ? searchCloudItems(cloud, searchQuery) : []),
    };
    return mediaGridRows({ view, all, filtered, searching, columns });
  }, [items, cloud, applyLabels, searchQuery, filterType, sortBy, view, searching, columns]);

  // An empty array adds nothing in flatMap, so rows of other kinds drop out and the order stays.
  const scopedItems = useMemo(() => rows.flatMap((row) => (row.gridKind === 'disk' ? row.item : [])), [rows]);

  return { rows, scopedItems, searchQuery, searching, view };
}
