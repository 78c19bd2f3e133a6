import { isModalDialogOpen } from '@/utils/keyboard';
import { isPresentingLive } from './isPresentingLive';

const CHECK_MS = 500;

/** A loose cable ends a show only for a moment, and one dialog may follow another. */
const QUIET_MS = 5000;

/** A change from outside could take a slide off the screens, or words out of a half-finished dialog. */
const isOperatorBusy = () => isPresentingLive() || isModalDialogOpen();

/**
 * Runs the action once the operator can spare what it changes: now, or as soon as nothing has been live and no dialog
 * open for a while. Answers the function that calls a waiting action off.
 */
export function deferWhileBusy(action: () => void): () => void {
  if (!isOperatorBusy()) {
    action();
    return () => {};
  }

  let busyAt = performance.now();
  const timer = setInterval(() => {
    if (isOperatorBusy()) busyAt = performance.now();
    if (performance.now() - busyAt < QUIET_MS) return;

    clearInterval(timer);
    action();
  }, CHECK_MS);
  return () => clearInterval(timer);
}
