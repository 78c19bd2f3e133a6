import type { Messaging } from './bindChannels';

export const HANDLERS_READY_CHANNEL = 'app:handlers-ready';
const HANDLERS_READY_MAX_WAIT_MS = 30_000;

/**
 * The main window loads while the main process is still registering handlers. This holds the page's
 * calls, in order, until the main process says that they are all there. Listening is never held.
 */
export function gateBridgeUntilHandlersReady(
  messaging: Messaging,
  maxWaitMs = HANDLERS_READY_MAX_WAIT_MS,
): Messaging {
  const held: (() => void)[] = [];
  const cap = setTimeout(open, maxWaitMs);
  let isOpen = false;

  function open(): void {
    isOpen = true;
    clearTimeout(cap);
    for (const perform of held.splice(0)) perform();
  }

  try {
    messaging.invoke(HANDLERS_READY_CHANNEL).then(open, open);
  } catch {
    open();
  }

  return {
    invoke(channel, ...args) {
      if (isOpen) return messaging.invoke(channel, ...args);

      return new Promise((resolve, reject) => {
        held.push(() => attempt(() => resolve(messaging.invoke(channel, ...args)), reject));
      });
    },

    send(channel, ...args) {
      if (isOpen) messaging.send(channel, ...args);
      else held.push(() => attempt(() => messaging.send(channel, ...args), throwUncaught));
    },

    on: (channel, listener) => messaging.on(channel, listener),
  };
}

function attempt(call: () => void, onError: (error: unknown) => void): void {
  try {
    call();
  } catch (error) {
    onError(error);
  }
}

/** The caller of a held send has long returned, so its failure surfaces as an uncaught error of the page. */
function throwUncaught(error: unknown): void {
  setTimeout(() => {
    throw error;
  });
}
