import type { HttpResult } from '@backend/services/cloud/httpResult';
import { ChangeListeners } from '@shared/utils/ChangeListeners';

/**
 * While some requests succeed and others fail, each success would start the failing work anew. So the news that the cloud
 * is back is told ever more rarely, until it has been calm for a while.
 */
const SHORTEST_QUIET_MS = 30_000;
const LONGEST_QUIET_MS = 5 * 60_000;

/** Told when the cloud answers after it could not be reached, so that what waits for it need not wait longer. */
export const cloudReturnListeners = new ChangeListeners();

let hasFailed = false;
let toldAt = Number.NEGATIVE_INFINITY;
let quietMs = SHORTEST_QUIET_MS;

/** Whether a request has failed since the cloud was last known to be back. */
export function hasCloudFailed(): boolean {
  return hasFailed;
}

/** Every result of a request of sync comes by here. */
export function noteAnswer(result: HttpResult): void {
  if (!result.ok && result.retryable) {
    hasFailed = true;
    return;
  }
  // A refusal is an answer too, and so is "nothing has changed".
  if (result.status === undefined || !hasFailed) return;

  const now = performance.now();
  const calmMs = now - toldAt;
  if (calmMs < quietMs) return;

  quietMs = calmMs > 2 * LONGEST_QUIET_MS ? SHORTEST_QUIET_MS : Math.min(2 * quietMs, LONGEST_QUIET_MS);
  toldAt = now;
  hasFailed = false;
  cloudReturnListeners.notify();
}
