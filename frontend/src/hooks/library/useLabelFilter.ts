/*
 * Filters a tab's items by labels from a shared store, while the choice of labels belongs to each
 * use of the hook.
 */
import type { LibraryKind } from '@shared/trash/trashTypes';
import { useCallback, useState } from 'react';
import { useLibraryLabelsStore } from '@/stores/sync/libraryLabelsStore';

export type LabelFilter = ReturnType<typeof useLabelFilter>;

/** The team's labels as a filter for one tab. An item passes with any of the selected labels. */
export function useLabelFilter(kind: LibraryKind) {
  const labels = useLibraryLabelsStore((state) => state.labels);
  const labelIdsByItem = useLibraryLabelsStore((state) => state.labelIdsByItem);
  const [selectedIds, setSelectedIds] = useState<readonly string[]>([]);

  // With no label selected the same array comes back. With A and B selected, an item labelled B
  // and C passes, and an item without an entry fails. The kind in the key keeps equal ids of
  // different kinds apart.
  const apply = useCallback(
    <Item extends { id: string }>(items: readonly Item[]): readonly Item[] =>
      selectedIds.length === 0
        ? items
        : items.filter(({ id }) =>
            labelIdsByItem.get(`${kind}:${id}`)?.some((label) => selectedIds.includes(label)),
          ),
    [kind, labelIdsByItem, selectedIds],
  );

  return {
    labels,
    selectedIds,
    isActive: selectedIds.length > 0,
    apply,
    clear: () => setSelectedIds([]),
    toggle: (id: string) =>
      setSelectedIds((ids) => (ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id])),
  };
}
