import { errorName } from '@shared/utils/errorName';
import { useEffect, useState } from 'react';
import { type LibrarySyncApi, librarySyncApi, type MediaLibraryTotals } from '@/services/sync/librarySyncApi';
import { notifyError } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';

/** Status pushes come in bursts while media downloads. */
const REFRESH_GAP_MS = 1000;
const LOG_WINDOW_MS = 30_000;

const log = createRendererLogger('DownloadEverything');

function followTotals(api: LibrarySyncApi, onTotals: (totals: MediaLibraryTotals) => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let refreshedAt = 0;

  function refresh(): void {
    timer = undefined;
    refreshedAt = Date.now();
    api.getMediaLibraryTotals().then(
      (totals) => totals.enabled && onTotals(totals),
      (error: unknown) =>
        log.throttle('totals-refresh', LOG_WINDOW_MS, 'warn', 'Failed to refresh library totals', {
          error: errorName(error),
        }),
    );
  }

  refresh();
  const unsubscribe = api.onLibraryStatusChanged(() => {
    timer ??= setTimeout(refresh, refreshedAt + REFRESH_GAP_MS - Date.now());
  });

  return () => {
    clearTimeout(timer);
    unsubscribe();
  };
}

/** Whether this computer keeps the whole cloud library. Null while media sync is not running. */
export function useDownloadEverything() {
  const [api] = useState(librarySyncApi);
  const [totals, setTotals] = useState<MediaLibraryTotals | null>(null);
  const [isOn, setOn] = useState(false);
  const [isBusy, setBusy] = useState(false);

  useEffect(() => {
    if (!api) return;

    Promise.all([api.getMediaLibraryTotals(), api.getDownloadEverything()]).then(
      ([loaded, status]) => {
        if (!loaded.enabled || !status.enabled) return;
        setTotals(loaded);
        setOn(status.downloadEverything);
      },
      (error: unknown) => log.warn('Failed to load download-everything status', { error: errorName(error) }),
    );
  }, [api]);

  useEffect(() => (api && isOn ? followTotals(api, setTotals) : undefined), [api, isOn]);

  async function toggle(): Promise<void> {
    setBusy(true);
    const reply = await api?.setDownloadEverything(!isOn).catch(
      (error: unknown) =>
        void log.warn('setDownloadEverything failed', {
          error: errorName(error),
          downloadEverything: !isOn,
        }),
    );
    setBusy(false);

    if (reply?.ok) setOn(!isOn);
    else notifyError(`Couldn't turn ${isOn ? 'off' : 'on'} Download everything. Try again.`);
  }

  return totals && { totals, isOn, isBusy, toggle };
}
