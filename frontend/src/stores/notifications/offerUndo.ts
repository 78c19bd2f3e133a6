import { createRendererLogger } from '@/utils/logger';
import { useNotificationStore } from './notificationStore';
import { notify, notifyInfo } from './notify';

const UNDO_WINDOW_MS = 10_000;

interface UndoOffer {
  undo(): unknown;
  /** Runs in place of `undo` when the offer goes away unused. */
  keep?(): unknown;
  windowMs?: number;
}

const log = createRendererLogger('Undo');

let latestId = '';

/**
 * A notice with an Undo button. There is one at a time: the newest takes the place of the one that is up, whose change then
 * stands. Answers the function that withdraws the offer.
 */
export function offerUndo(message: string, { undo, keep, windowMs = UNDO_WINDOW_MS }: UndoOffer): () => void {
  let isSettled = false;

  const settleBy = (outcome?: () => unknown) => () => {
    if (isSettled) return;

    isSettled = true;
    Promise.try(outcome ?? (() => {})).catch((error: unknown) =>
      log.error(`Could not settle "${message}"`, error),
    );
  };

  useNotificationStore.getState().expireToast(latestId);
  const id = notifyInfo(message, {
    duration: windowMs,
    action: { label: 'Undo', onClick: settleBy(undo) },
    onDismiss: settleBy(keep),
    onExpire: settleBy(keep),
  });
  latestId = id;

  return () => {
    settleBy(keep)();
    notify.dismiss(id);
  };
}
