/** A quit that has not happened by then was called off. */
const QUIT_GRACE_MS = 15_000;

let leavingUntil = 0;

/** A quit or a reload takes the output windows down too, and must not be mistaken for the operator closing them. */
export function isPageLeaving(): boolean {
  return Date.now() < leavingUntil;
}

export function watchForPageLeaving(): () => void {
  const noteLeaving = () => {
    leavingUntil = Date.now() + QUIT_GRACE_MS;
  };
  const stopWatchingQuit = window.appAPI.onFlushBeforeQuit(noteLeaving);
  window.addEventListener('beforeunload', noteLeaving);

  return () => {
    stopWatchingQuit();
    window.removeEventListener('beforeunload', noteLeaving);
  };
}
