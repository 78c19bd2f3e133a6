/*
 * Combines the sync status with the online state and builds the popover's model, recomputed when
 * one of them or the row limit changes.
 */
import { useMemo } from 'react';
import { useCloudSyncStatusStore } from '@/stores/sync/cloudSyncStatusStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { buildSyncPopoverModel } from '@/utils/sync/syncPopoverModel';

export function useSyncPopoverModel(rowLimit?: number) {
  const status = useCloudSyncStatusStore();
  const isOnline = useOnlineStatusStore((state) => state.isOnline);

  return useMemo(() => {
    const { items, authRequired, ...rest } = status;
    const facts = { ...rest, items: items.values(), isSignedOut: authRequired, isOnline };
    // The raw status is spread last, so its fields win over model fields of the same name.
    return { ...buildSyncPopoverModel(facts, rowLimit), ...status, isOnline };
  }, [status, isOnline, rowLimit]);
}
