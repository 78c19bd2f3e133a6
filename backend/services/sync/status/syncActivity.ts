import { ChangeListeners } from '@shared/utils/ChangeListeners';

/** Told when the first transfer begins and when the last one ends. */
export const syncActivityListeners = new ChangeListeners();

let transfersInFlight = 0;

export function isSyncActive(): boolean {
  return transfersInFlight > 0;
}

/** Counts a transfer between this computer and the cloud for as long as it runs. */
export async function withSyncActivity<Result>(transfer: () => Promise<Result>): Promise<Result> {
  transfersInFlight += 1;
  if (transfersInFlight === 1) syncActivityListeners.notify();

  try {
    return await transfer();
  } finally {
    transfersInFlight -= 1;
    if (transfersInFlight === 0) syncActivityListeners.notify();
  }
}
