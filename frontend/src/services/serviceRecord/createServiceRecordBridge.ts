import { withTimeout } from '@shared/utils/withTimeout';
import type { FinishedService, ServiceTracker } from './createServiceTracker';

const QUIT_FINALIZE_BUDGET_MS = 1500;

/** Ends the record of each service that the tracker ends. */
export function createServiceRecordBridge(
  tracker: Pick<ServiceTracker, 'appQuit' | 'subscribeServiceEnded'>,
  finalize: (service: FinishedService) => Promise<unknown>,
) {
  const underWay = new Set<Promise<unknown>>();

  return {
    sendEndedServicesToRecord: () =>
      tracker.subscribeServiceEnded((service) => {
        const settled: Promise<unknown> = finalize(service)
          .catch(() => {})
          .finally(() => underWay.delete(settled));
        underWay.add(settled);
      }),

    /** Settles when every service that has ended so far is on disk, or will not be. */
    async whenServicesAreRecorded(): Promise<void> {
      await Promise.all(underWay);
    },

    /** Waits only so long: the next start ends a record that is still open. */
    async endServiceOnQuit(budgetMs = QUIT_FINALIZE_BUDGET_MS): Promise<void> {
      tracker.appQuit();
      await withTimeout(Promise.all(underWay), budgetMs, { fallback: undefined });
    },
  };
}
