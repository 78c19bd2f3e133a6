import { mediaIdFromLibraryRelPath } from '@shared/media/mediaIdFromLibraryRelPath';
import { useState } from 'react';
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

/**
 * Whether a file was still to come when its box was drawn, and is so yet. One that is on a screen stays there when it is lost
 * and fetched again.
 */
export function useIsAwaited({ isDownloading }: MediaSyncStatus): boolean {
  const [isAwaited, setAwaited] = useState(isDownloading);
  if (isAwaited && !isDownloading) setAwaited(false);
  return isAwaited;
}
