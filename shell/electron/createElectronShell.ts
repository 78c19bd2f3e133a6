/*
 * Assembles the complete shell for Electron. The adapters for messages, network and dialogs are
 * defined here, and the rest comes from the neighbouring modules. Native senders become the
 * shell's wrappers on their way to a handler, and the shell's windows are turned back into native
 * ones for a dialog. The shell must be created before Electron is ready, because displays, power
 * and theme wait for the ready event, which comes once.
 */
import {
  app,
  BrowserWindow,
  dialog,
  type IpcMainEvent,
  type IpcMainInvokeEvent,
  ipcMain,
  Menu,
  net,
  protocol,
  session,
} from 'electron';
import { webResponseOf } from '../common/webResponse';
import type { ShellDialogs } from '../dialogs';
import type { IpcEvent, ShellMessaging } from '../messaging';
import type { ShellNetwork } from '../schemes';
import type { Shell } from '../shell';
import type { ShellWindow } from '../windows';
import { createApp, type ElectronHostOptions } from './app';
import { buildMenu } from './menus';
import { createDisplays, createPower, createTheme, desktop, secrets } from './system';
import { createUpdater } from './updater';
import { contentsOf, windows } from './windows';

/**
 * The sender is the same wrapper that a window holds as its webContents, so a handler can find out
 * by comparison which window is asking.
 */
function eventOf({ sender, senderFrame }: IpcMainEvent | IpcMainInvokeEvent): IpcEvent {
  return { sender: contentsOf(sender), senderFrame };
}

const messaging: ShellMessaging = {
  handle: (channel, handler) => ipcMain.handle(channel, (event, ...args) => handler(eventOf(event), ...args)),
  removeHandler: (channel) => ipcMain.removeHandler(channel),
  on(channel, listener) {
    // Electron removes a listener by its identity, so the wrapping function is kept here and the
    // caller gets a function that takes off exactly this one.
    const forward = (event: IpcMainEvent, ...args: unknown[]) => listener(eventOf(event), ...args);
    ipcMain.on(channel, forward);
    return () => void ipcMain.off(channel, forward);
  },
};

const network: ShellNetwork = {
  fetch: (url, init) => net.fetch(url, init),
  // Node's own socket knows neither the system's proxy nor its certificates. An older Electron has nothing better.
  openSocket: async (url) => new (net.WebSocket ?? (await import('ws')).WebSocket)(url),
  isOnline: () => net.isOnline(),
  // Electron keeps one such listener per session, so a second call replaces the first rewrite
  // instead of adding to it.
  rewriteResponseHeaders(rewrite) {
    // Unfiltered, every range of every local video would wait for this callback too.
    const filter = { urls: ['http://*/*', 'https://*/*'] };

    session.defaultSession.webRequest.onHeadersReceived(filter, ({ url, responseHeaders = {} }, respond) => {
      respond({ responseHeaders: rewrite(url, responseHeaders) });
    });
  },
};

/**
 * The wrapper carries the native window's id, which leads back to it. The result is null without a
 * window, and also when the window no longer exists; the dialog then opens without a parent.
 */
const nativeOf = (window: ShellWindow | null) => window && BrowserWindow.fromId(window.id);

const dialogs: ShellDialogs = {
  async showMessageBox(window, options) {
    const parent = nativeOf(window);
    return (await (parent ? dialog.showMessageBox(parent, options) : dialog.showMessageBox(options)))
      .response;
  },
  showErrorBox: async (title, text) => dialog.showErrorBox(title, text),
  showOpenDialog(window, options) {
    const parent = nativeOf(window);
    return parent ? dialog.showOpenDialog(parent, options) : dialog.showOpenDialog(options);
  },
  showSaveDialog(window, options) {
    const parent = nativeOf(window);
    return parent ? dialog.showSaveDialog(parent, options) : dialog.showSaveDialog(options);
  },
};

export function createElectronShell(options: ElectronHostOptions): Shell {
  return {
    // The Microsoft Store updates what it has installed.
    missingCapabilities: new Set(process.windowsStore ? ['updates'] : []),
    isBrowserApart: false,
    app: createApp(options),
    windows,
    messaging,
    schemes: {
      // Electron accepts this only before it is ready, and only once, so one call has to name all
      // schemes.
      registerPrivileged: (schemes) => protocol.registerSchemesAsPrivileged(schemes),
      handle: (scheme, handler) =>
        protocol.handle(scheme, async (request) => webResponseOf(await handler(request))),
    },
    network,
    displays: createDisplays(),
    dialogs,
    menus: {
      setApplicationMenu: (template) => Menu.setApplicationMenu(buildMenu(template)),
      setAboutPanelOptions: (about) => app.setAboutPanelOptions(about),
      // The window is ignored, since Electron opens the menu over the focused one by default.
      popup: (_, template) => buildMenu(template).popup(),
    },
    power: createPower(),
    theme: createTheme(),
    secrets,
    desktop,
    updater: createUpdater(),
  };
}
