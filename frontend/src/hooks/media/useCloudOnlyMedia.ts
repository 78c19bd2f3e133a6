import { errorName } from '@shared/utils/errorName';
import { useEffect, useState } from 'react';
import { type CloudOnlyItem, librarySyncApi } from '@/services/sync/librarySyncApi';
import { notify } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';

const log = createRendererLogger('CloudOnlyMedia');

/** The church's media that is not on this computer; none while media sync is off. */
export function useCloudOnlyMedia() {
  const [items, setItems] = useState<readonly CloudOnlyItem[]>([]);
  const [downloadingIds, setDownloadingIds] = useState<ReadonlySet<string>>(new Set());

  useEffect(() => {
    const api = librarySyncApi();
    if (!api) return;

    const load = () =>
      api
        .getCloudOnlyMedia()
        .then((list) => {
          const listed = list.enabled ? list.items : [];
          setDownloadingIds((ids) => ids.intersection(new Set(listed.map(({ id }) => id))));
          setItems(listed);
        })
        .catch((error: unknown) => {
          log.warn('Cloud-only media list failed to load', { error: errorName(error) });
          notify.warning("Couldn't check cloud status right now.");
        });

    void load();
    return api.onLibraryStatusChanged(load);
  }, []);

  function requestDownload(id: string): void {
    setDownloadingIds((ids) => new Set(ids).add(id));
    void librarySyncApi()?.downloadMediaNow();
  }

  return { items, downloadingIds, requestDownload };
}
