import { notify } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';

const UNDO_WINDOW_MS = 10_000;

const log = createRendererLogger('Library');

/** A notice with an Undo button. Exactly one of the two runs: `keep` when the notice goes away unused. */
export function offerUndo(
  message: string,
  undo: () => Promise<unknown>,
  keep?: () => Promise<unknown>,
): void {
  let isSettled = false;

  const settleBy = (outcome?: () => Promise<unknown>) => () => {
    if (isSettled) return;

    isSettled = true;
    outcome?.().catch((error: unknown) => log.error(`Could not settle "${message}"`, error));
  };

  notify.info(message, {
    duration: UNDO_WINDOW_MS,
    // Held back until the end of a presentation, it would settle nothing and offer its Undo too late.
    critical: true,
    action: { label: 'Undo', onClick: settleBy(undo) },
    onDismiss: settleBy(keep),
    onExpire: settleBy(keep),
  });
}
