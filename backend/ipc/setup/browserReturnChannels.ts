/*
 * Opens a loopback listener for a browser sign-in when the main window's page asks, and pushes the
 * result back to that page. One variable holds the current listener, and `stop` is the shared way
 * to end it: a new start, the page's own stop request, the loss of the page and the quit all go
 * through it.
 */
import { browserReturnChannels as channels } from '@shared/bridge/account';
import { ReturnListener } from '../../services/account/browserReturn/ReturnListener';
import { bringToFront } from '../../windows/mainWindow';
import { handle } from '../handlerEntry';
import type { IPCRegistry } from '../IPCRegistry';
import { validateIpcSender } from '../ipcSenderGuard';
import { createPageGoneWatch } from '../pageGoneWatch';
import { pushTo } from '../pushTo';
import type { IpcDependencies } from './dependencies';

export function registerBrowserReturnChannels(
  registry: IPCRegistry,
  { shell, getMainWindow, onQuit }: Pick<IpcDependencies, 'shell' | 'getMainWindow' | 'onQuit'>,
): void {
  let listener: ReturnListener | null = null;

  function stop(): void {
    listener?.close();
    listener = null;
  }
  // Only the page that began a sign-in can complete it.
  const watchPage = createPageGoneWatch(stop);

  registry.bind(
    handle(channels.startLoopback, (event, { expectedState }) => {
      const window = getMainWindow();
      if (!validateIpcSender(event, window)) return { ok: false, error: 'unauthorized' };
      if (!expectedState) return { ok: false, error: 'missing-state' };

      // Comes after both checks, so a refused request leaves a sign-in that is under way
      // untouched.
      stop();
      watchPage(window);
      listener = new ReturnListener({
        expectedState,
        onReturn(result) {
          pushTo(window, channels.onLoopbackCallback, result);
          if (window) bringToFront(shell.app, window);
        },
      });
      return listener.start();
    }),
  );
  registry.bind(handle(channels.stopLoopback, stop));
  onQuit('browser sign-in', stop);
}
