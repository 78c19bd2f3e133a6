import { useCloudSyncStatusStore } from '@/stores/sync/cloudSyncStatusStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

const LIMIT_MS = 15_000;

function whenTrue(subscribe: (listener: () => void) => () => void, isTrue: () => boolean): Promise<void> {
  return new Promise((resolve) => {
    const unsubscribe = subscribe(check);
    check();

    function check(): void {
      if (!isTrue()) return;
      queueMicrotask(() => unsubscribe());
      resolve();
    }
  });
}

/**
 * Settles once the service is open and stands as its seat has it. What came to it earlier could be lost when the
 * seat's own service takes its place. Offline, there is nothing to wait for long.
 */
export async function whenServiceSettles(): Promise<void> {
  await whenTrue(useUnifiedStore.subscribe, () => !useUnifiedStore.getState().timeline.isHydrating);
  await Promise.race([
    whenTrue(
      useCloudSyncStatusStore.subscribe,
      () => useCloudSyncStatusStore.getState().timeline.state === 'synced',
    ),
    new Promise((resolve) => setTimeout(resolve, LIMIT_MS)),
  ]);
}
