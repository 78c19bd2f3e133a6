import { mediaIdFromLibraryRelPath } from '@shared/media/mediaIdFromLibraryRelPath';
import { useCloudSyncStatusStore } from '@/stores/sync/cloudSyncStatusStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';

interface MediaSyncStatus {
  /** The file is not here yet, but may still arrive from the cloud. */
  canDeliver: boolean;
  isDownloading: boolean;
  isSynced: boolean;
  /** It is in the cloud, and does not fit on this computer. */
  hasNoRoom: boolean;
}

/** Where a library file stands with media sync. Without sync, every file is either here or missing. */
export function useMediaSyncStatus(relPath: string): MediaSyncStatus {
  const key = `media:${mediaIdFromLibraryRelPath(relPath)}`;
  const status = useCloudSyncStatusStore(({ items }) => items.get(key)?.status);
  const isOnline = useOnlineStatusStore((state) => state.isOnline);
  const isIncoming = status === 'incoming';

  return {
    canDeliver: isIncoming,
    isDownloading: isIncoming && isOnline,
    isSynced: status === 'synced' || status === 'awaiting_thumb',
    hasNoRoom: status === 'no_room',
  };
}
