/*
 * Sets up a registry for tests, together with windows that can send it messages. A window's
 * `invoke` and `post` go through the fake shell's messaging and name that window's own
 * `webContents` as the sender.
 */
import { createFakeShell } from '@shell/testing/fakeShell';
import { IPCRegistry } from '../ipc/IPCRegistry';
import { currentAppPagePolicy } from '../windows/mainWindowLoader';

/** A real registry on a fake shell, with a main window whose page can call it. */
export function fakeProgram() {
  const shell = createFakeShell();

  function openWindow(page: string) {
    const window = shell.windows.create();
    window.webContents.url = `file:///app/renderer-dist/${page}`;
    const event = { sender: window.webContents, senderFrame: null };

    return Object.assign(window, {
      invoke: (channel: string, ...args: unknown[]) => shell.messaging.request(event, channel, args),
      post: (channel: string, ...args: unknown[]) => shell.messaging.deliver(event, channel, args),
    });
  }

  const mainWindow = openWindow('index.html');
  // Evaluated at each call, so a test that destroys the main window gets null from then on.
  const getMainWindow = () => (mainWindow.isDestroyed() ? null : mainWindow);
  // Set after the spread to win over it, since the page URLs above are posix paths without a drive
  // letter.
  const pagePolicy = { ...currentAppPagePolicy(shell.app), pathPlatform: 'posix' } as const;
  const registry = new IPCRegistry({ messaging: shell.messaging, pagePolicy, getMainWindow });

  return { shell, registry, mainWindow, getMainWindow, openWindow };
}
