/*
 * Shows an item's cloud sync status as an icon in the card's corner, and nothing when the store
 * has no status for it.
 */
import type { LibraryKind } from '@shared/trash/trashTypes';
import { STATUS_ICON } from '@/components/sync/statusIcons';
import { CornerBadge, Icon } from '@/components/ui';
import { useCloudSyncStatusStore } from '@/stores/sync/cloudSyncStatusStore';
import { ITEM_STATUS } from '@/utils/sync/itemStatus';

export function SyncSymbol({ kind, id }: { kind: LibraryKind | 'preset'; id: string }) {
  // Items are keyed by kind and id together, as in `song:abc`. Selecting just the status avoids a
  // redraw when other items change.
  const status = useCloudSyncStatusStore((state) => state.items.get(`${kind}:${id}`)?.status);
  if (!status) return null;

  return (
    <CornerBadge position="bottom-right" shape="circle" z="low" ariaLabel={ITEM_STATUS[status].label}>
      <Icon icon={STATUS_ICON[status]} size={12} />
    </CornerBadge>
  );
}
