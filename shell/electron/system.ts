/*
 * Adapts Electron's screen, power, theme, secret storage and desktop functions to the shell's
 * interfaces. The three factories return an emitter at once, so callers can subscribe early, while
 * the native listeners are attached at the ready event. A factory called after that event would
 * never pass anything on. The secrets and desktop objects hold no state and forward their calls
 * directly.
 */
import {
  app,
  Notification,
  nativeTheme,
  powerMonitor,
  powerSaveBlocker,
  safeStorage,
  screen,
  shell,
} from 'electron';
import { Emitter } from '../common/Emitter';
import type { DisplayEvents, ShellDisplays } from '../displays';
import type { PowerEvents, ShellDesktop, ShellPower, ShellSecrets, ShellTheme, ThemeEvents } from '../system';

// Electron refuses these modules until it is ready, so each is subscribed to then.

export function createDisplays(): ShellDisplays {
  const events = new Emitter<DisplayEvents>();

  app.once('ready', () => {
    screen.on('display-added', (_, display) => events.emit('display-added', display));
    screen.on('display-removed', (_, display) => events.emit('display-removed', display));
    screen.on('display-metrics-changed', (_, display, metrics) => {
      events.emit('display-metrics-changed', display, metrics);
    });
  });

  // Unlike subscribing, these queries reach the screen module directly and have to wait until
  // Electron is ready.
  return Object.assign(events, {
    getAllDisplays: () => screen.getAllDisplays(),
    getPrimaryDisplay: () => screen.getPrimaryDisplay(),
    getDisplayMatching: (area) => screen.getDisplayMatching(area),
  } satisfies Omit<ShellDisplays, 'on' | 'once'>);
}

export function createPower(): ShellPower {
  const events = new Emitter<PowerEvents>();

  app.once('ready', () => {
    powerMonitor.on('suspend', () => events.emit('suspend'));
    powerMonitor.on('resume', () => events.emit('resume'));
    powerMonitor.on('unlock-screen', () => events.emit('unlock-screen'));
    powerMonitor.on('shutdown', () => events.emit('shutdown'));
  });

  return Object.assign(events, {
    // Each call starts a blocker of its own and returns the function that stops it. With two
    // callers, the display stays awake until both have called theirs.
    preventDisplaySleep() {
      const id = powerSaveBlocker.start('prevent-display-sleep');
      return () => void powerSaveBlocker.stop(id);
    },
  });
}

export function createTheme(): ShellTheme {
  const events = new Emitter<ThemeEvents>();
  app.once('ready', () => nativeTheme.on('updated', () => events.emit('updated')));
  // The value is read anew at each call, so a listener to "updated" that asks for it gets the
  // current one.
  return Object.assign(events, { shouldUseDarkColors: () => nativeTheme.shouldUseDarkColors });
}

export const secrets: ShellSecrets = {
  isEncryptionAvailable: () => safeStorage.isAsyncEncryptionAvailable(),
  encryptString: (text) => safeStorage.encryptStringAsync(text),
  decryptString: async (encrypted) => (await safeStorage.decryptStringAsync(encrypted)).result,
  getSelectedStorageBackend: () => safeStorage.getSelectedStorageBackend(),
};

export const desktop: ShellDesktop = {
  openExternal: (url) => shell.openExternal(url),
  showItemInFolder: (path) => shell.showItemInFolder(path),
  supportsNotifications: () => Notification.isSupported(),
  showNotification({ onClick, ...options }) {
    const notification = new Notification(options);
    // The listener is attached before the notification appears, so that no click can come too
    // early for it.
    if (onClick) notification.on('click', onClick);
    notification.show();
  },
};
