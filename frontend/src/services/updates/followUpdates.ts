/*
 * Carries the update status from the main process into the page's store and its notices. Pushed
 * changes and the first answer both go through receive, so the store and the notices are fed the
 * same status.
 */
import type { UpdateStatus } from '@shared/types/updateStatus';
import { errorFields } from '@shared/utils/errorName';
import { useUpdateStore } from '@/stores/updates/updateStore';
import { createRendererLogger } from '@/utils/logger';
import { createTimeLeft } from '@/utils/updates/createTimeLeft';
import { showUpdateNotices } from './updateNotices';

const logger = createRendererLogger('AppUpdateBridge');

/** Keeps the page's copy of the update status, and tells the operator when an update waits for a restart. */
export function followUpdates(): () => void {
  const { isSupported, getStatus, onStatusChanged } = window.appAPI.update;
  const timeLeft = createTimeLeft();
  let hasHeard = false;

  function receive(status: UpdateStatus): void {
    hasHeard = true;
    useUpdateStore.setState({ status, secondsLeft: timeLeft(status) });
    showUpdateNotices(status);
  }

  // Listening starts before the status is asked for, so a change that comes in between is not
  // missed.
  const stop = onStatusChanged(receive);
  Promise.all([isSupported(), getStatus()])
    .then(([isSupported, status]) => {
      useUpdateStore.setState({ isSupported });
      // A status pushed in the meantime is kept, as the answer may be older than it.
      if (!hasHeard) receive(status);
    })
    .catch((error: unknown) => logger.debug('Update status unavailable', errorFields(error)));
  return stop;
}
