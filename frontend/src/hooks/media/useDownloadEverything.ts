/*
 * Loads the library totals and the state of the switch together on mount, and gives null until
 * both replies report sync as enabled. While the switch is on, sync pushes refresh the totals at a
 * limited rate. Toggling changes the local state only after the API confirms it, and turning it
 * off ends the refreshing.
 */
import type { MediaLibraryTotals } from '@shared/sync/media';
import { errorName } from '@shared/utils/errorName';
import { useEffect, useState } from 'react';
import { notifyError } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';

/** Status pushes come in bursts while media downloads. */
const REFRESH_GAP_MS = 1000;
const LOG_WINDOW_MS = 30_000;

const log = createRendererLogger('DownloadEverything');

/**
 * Refreshes once at the start, then on pushes, and returns the function that stops it. A reply
 * with sync disabled is skipped, so the last totals stay.
 */
function followTotals(onTotals: (totals: MediaLibraryTotals) => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let refreshedAt = 0;

  function refresh(): void {
    // The push handler schedules nothing while a timer is set, so without this reset only one push
    // would ever lead to a refresh.
    timer = undefined;
    refreshedAt = Date.now();
    window.librarySyncAPI.getMediaLibraryTotals().then(
      (totals) => totals.enabled && onTotals(totals),
      (error: unknown) =>
        log.throttle('totals-refresh', LOG_WINDOW_MS, 'warn', 'Failed to refresh library totals', {
          error: errorName(error),
        }),
    );
  }

  refresh();
  const unsubscribe = window.librarySyncAPI.onMediaSyncChanged(() => {
    // A push 300 ms after a refresh waits the other 700 ms, and further pushes in that time share
    // its timer. After a longer pause the delay is zero or negative, and the refresh runs without
    // a wait.
    timer ??= setTimeout(refresh, refreshedAt + REFRESH_GAP_MS - Date.now());
  });

  return () => {
    clearTimeout(timer);
    unsubscribe();
  };
}

/** Whether this computer keeps the whole cloud library. Null while media sync is not running. */
export function useDownloadEverything() {
  const [totals, setTotals] = useState<MediaLibraryTotals | null>(null);
  const [isOn, setOn] = useState(false);
  const [isBusy, setBusy] = useState(false);

  useEffect(() => {
    const api = window.librarySyncAPI;
    Promise.all([api.getMediaLibraryTotals(), api.getDownloadEverything()]).then(
      ([loaded, status]) => {
        if (!loaded.enabled || !status.enabled) return;
        setTotals(loaded);
        setOn(status.downloadEverything);
      },
      (error: unknown) => log.warn('Failed to load download-everything status', { error: errorName(error) }),
    );
  }, []);

  useEffect(() => (isOn ? followTotals(setTotals) : undefined), [isOn]);

  async function toggle(): Promise<void> {
    setBusy(true);
    const reply = await window.librarySyncAPI.setDownloadEverything(!isOn).catch(
      (error: unknown) =>
        void log.warn('setDownloadEverything failed', {
          error: errorName(error),
          downloadEverything: !isOn,
        }),
    );
    setBusy(false);

    // A rejected call was turned into undefined above, so it ends in the same notice as a refusal.
    if (reply?.ok) setOn(!isOn);
    else notifyError(`Couldn't turn ${isOn ? 'off' : 'on'} Download everything. Try again.`);
  }

  return totals && { totals, isOn, isBusy, toggle };
}
