/*
 * Sends the page a save request and turns its answer, a failed send or a silence of five seconds
 * into one outcome. The answer comes back through a temporary handler.
 */
import { lifecycleChannels } from '@shared/bridge/app';
import type { ShellWindow } from '@shell/windows';
import { handle, MAIN_WINDOW_ONLY } from '../ipc/handlerEntry';
import type { IPCRegistry } from '../ipc/IPCRegistry';
import { pushTo } from '../ipc/pushTo';

const FLUSH_TIMEOUT_MS = 5000;

export type FlushOutcome = 'saved' | 'send-failed' | 'save-timed-out';

/** Asks the page to save now, and waits a bounded time for it. Never rejects. */
export async function flushPage(window: ShellWindow, registry: IPCRegistry): Promise<FlushOutcome> {
  const { promise, resolve } = Promise.withResolvers<FlushOutcome>();
  const deadline = setTimeout(resolve, FLUSH_TIMEOUT_MS, 'save-timed-out');
  // Bound before the push, so that even an immediate answer finds its listener.
  const stopListening = registry.bind(
    handle(lifecycleChannels.signalFlushComplete, () => resolve('saved'), MAIN_WINDOW_ONLY),
  );

  try {
    // The `await` matters: without it `finally` would drop the deadline and the listener before
    // the page answers.
    return pushTo(window, lifecycleChannels.onFlushBeforeQuit) ? await promise : 'send-failed';
  } catch {
    return 'send-failed';
  } finally {
    clearTimeout(deadline);
    stopListening();
  }
}
