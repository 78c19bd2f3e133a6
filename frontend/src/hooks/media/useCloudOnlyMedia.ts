/*
 * Loads the cloud-only list on mount and again at each media sync change. A failed load warns the
 * operator and leaves the last list in place. The download function it hands out starts a download
 * by id without waiting for the outcome.
 */
import type { CloudOnlyItem } from '@shared/sync/media';
import { errorName } from '@shared/utils/errorName';
import { useEffect, useState } from 'react';
import { downloadMediaNow } from '@/services/sync/syncActions';
import { notify } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';

const log = createRendererLogger('CloudOnlyMedia');

/** The church's media that is not on this computer; none while media sync is off. */
export function useCloudOnlyMedia() {
  const [items, setItems] = useState<readonly CloudOnlyItem[]>([]);

  useEffect(() => {
    // Unsubscribing can't stop a request already under way, so this flag drops a list that arrives
    // after unmount.
    let isGone = false;

    const load = () =>
      window.librarySyncAPI
        .getCloudOnlyMedia()
        .then((list) => {
          if (!isGone) setItems(list.items);
        })
        .catch((error: unknown) => {
          log.warn('Cloud-only media list failed to load', { error: errorName(error) });
          notify.warning("Couldn't check cloud status right now.");
        });

    void load();
    const unsubscribe = window.librarySyncAPI.onMediaSyncChanged(load);
    return () => {
      isGone = true;
      unsubscribe();
    };
  }, []);

  return { items, requestDownload: (id: string) => void downloadMediaNow(id) };
}
