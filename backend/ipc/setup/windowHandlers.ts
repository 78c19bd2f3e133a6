/*
 * Registers the theme and window control handlers and a channel that tells the page whether the
 * computer is online. The shell's network object is returned as the monitor, so its holder and the
 * channel ask the same source.
 */
import { connectivityChannels } from '@shared/bridge/app';
import { handle } from '../handlerEntry';
import { ThemeHandler } from '../handlers/ThemeHandler';
import { WindowControlsHandler } from '../handlers/WindowControlsHandler';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';

/** Whether the operating system says that the computer is online. */
export interface ConnectivityMonitor {
  isOnline(): boolean;
}

export function registerWindowAndConnectivityHandlers(
  registry: IPCRegistry,
  { shell, paths, getMainWindow }: IpcDependencies,
): ConnectivityMonitor {
  const themeHandler = new ThemeHandler(shell.theme, paths.userData);
  // Takes the getter, not a window, so the main window can be looked up when it is needed.
  themeHandler.startListening(getMainWindow);
  registry.register(themeHandler);
  registry.register(new WindowControlsHandler(getMainWindow));

  registry.bind(handle(connectivityChannels.isOnline, () => shell.network.isOnline()));
  return shell.network;
}
