import { isModalDialogOpen } from '@/utils/keyboard';
import { isPresentingLive } from './isPresentingLive';

const CHECK_MS = 500;

/** A change from outside could take a slide off the screens, or words out of a half-finished dialog. */
const isOperatorBusy = () => isPresentingLive() || isModalDialogOpen();

/**
 * Runs the action once the operator can spare what it changes: now, or as soon as nothing is live and no dialog is open.
 * Answers the function that calls a waiting action off.
 */
export function deferWhileBusy(action: () => void): () => void {
  if (!isOperatorBusy()) {
    action();
    return () => {};
  }

  const timer = setInterval(() => {
    if (isOperatorBusy()) return;
    clearInterval(timer);
    action();
  }, CHECK_MS);
  return () => clearInterval(timer);
}
