const aborted = () => new DOMException('Aborted', 'AbortError');

/** Waits for one button of a walk-through. A second wait takes the place of the first. */
function createPress() {
  let release: (() => void) | null = null;

  return {
    press: () => release?.(),
    /** What waits is neither released nor refused: the walk-through's own signal ends it. */
    forget() {
      release = null;
    },
    wait(signal: AbortSignal): Promise<void> {
      if (signal.aborted) return Promise.reject(aborted());

      return new Promise((resolve, reject) => {
        const onAbort = () => {
          release = null;
          reject(aborted());
        };
        signal.addEventListener('abort', onAbort, { once: true });
        release = () => {
          signal.removeEventListener('abort', onAbort);
          release = null;
          resolve();
        };
      });
    },
  };
}

export const nextPress = createPress();
export const retryPress = createPress();

/** For a running walk-through: settle with the operator's "next" and "try again". */
export const waitForNext = nextPress.wait;
export const waitForRetry = retryPress.wait;
