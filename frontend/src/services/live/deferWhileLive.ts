import { isCardGuide } from '@/stores/guides/guideRequests';
import { useGuideStore } from '@/stores/guides/guideStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isModalDialogOpen } from '@/utils/keyboard';
import { isPresentingLive } from './isPresentingLive';
import { isShowUnderWay } from './show';

const CHECK_MS = 1000;

/** One dialog may follow another, and a loose cable darkens the screens only for a moment. */
const QUIET_MS = 5000;

/** Runs the action once no show is under way, which may be now. Answers the function that calls a waiting action off. */
export function deferWhileLive(action: () => void): () => void {
  return deferWhile(isShowUnderWay, action);
}

/**
 * The same for what would also disturb an open dialog: a change from outside could take words out of one that is half
 * finished.
 */
export function deferWhileBusy(action: () => void): () => void {
  return deferWhile(() => isShowUnderWay() || isModalDialogOpen(), action);
}

/** For what the operator has asked for, and can have as soon as nothing is on the screens. */
export function deferWhileOnScreens(action: () => void): () => void {
  return deferWhile(() => isPresentingLive() || isModalDialogOpen(), action);
}

/**
 * For the latest service, which does not wait for what comes up by itself at a start and holds nothing of it. Whoever
 * answers that and goes live at once would do so with the old service.
 */
export function deferWhileServiceInUse(action: () => void): () => void {
  return deferWhile(() => isShowUnderWay() || (isModalDialogOpen() && !isStartAsking()), action);
}

let openedAt = Number.NEGATIVE_INFINITY;

/**
 * The one gate for whatever opens unasked and takes the keys. The operator's next press would answer it, so it waits for
 * the end of a show and for open dialogs, and comes one at a time. Nothing else may wait for the answer.
 */
export function openUnasked(open: () => void): () => void {
  const isBusy = () => isShowUnderWay() || isModalDialogOpen() || performance.now() - openedAt < CHECK_MS;

  return deferWhile(isBusy, () => {
    openedAt = performance.now();
    open();
  });
}

function isStartAsking(): boolean {
  const { active } = useGuideStore.getState();
  return useUnifiedStore.getState().modals.sundayPostsOpen || (active !== null && isCardGuide(active));
}

function deferWhile(isBusy: () => boolean, action: () => void): () => void {
  if (!isBusy()) {
    action();
    return () => {};
  }

  let busyAt = performance.now();
  const timer = setInterval(() => {
    if (isBusy()) busyAt = performance.now();
    if (performance.now() - busyAt < QUIET_MS) return;

    clearInterval(timer);
    action();
  }, CHECK_MS);
  return () => clearInterval(timer);
}
