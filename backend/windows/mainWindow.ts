import { windowControlsChannels } from '@shared/bridge/window';
import type { ShellApp } from '@shell/app';
import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import { pushTo } from '../ipc/pushTo';
import { createLogger } from '../utils/logger';
import type { SettingsStore } from '../utils/store';
import { type AppPagePolicy, addressProtocol } from './appPagePolicy';
import { createBridgedWebPreferences } from './mainWindowLoader';
import {
  initialBounds,
  loadSavedWindowState,
  MIN_SIZE,
  setupWindowStatePersistence,
} from './mainWindowState';
import { attachSpellcheckContextMenu } from './menus/spellcheckMenu';
import { attachNavigationGuard } from './navigationGuard';

const log = createLogger('MainWindow');

/** Makes the operator's window, hidden and still empty, where it was left the last time. */
export function createMainWindow(
  shell: Shell,
  store: SettingsStore | null,
  pagePolicy: AppPagePolicy,
): ShellWindow {
  const saved = loadSavedWindowState(store);
  const window = shell.windows.create({
    ...initialBounds(saved, shell.displays.getAllDisplays(), shell.displays.getPrimaryDisplay()),
    minWidth: MIN_SIZE.width,
    minHeight: MIN_SIZE.height,
    show: false,
    backgroundColor: '#1a1a1a',
    titleBarStyle: 'hidden',
    trafficLightPosition: { x: 15, y: 15 },
    // This page's timers run the show on every screen, also while its own window is minimized or covered.
    webPreferences: createBridgedWebPreferences(shell.app, { backgroundThrottling: false }),
  });

  // Maximizing a hidden window would show it.
  if (saved?.isMaximized) window.once('show', () => window.maximize());

  const forwardMaximized = () =>
    pushTo(window, windowControlsChannels.onMaximizeChange, window.isMaximized());
  window.on('maximize', forwardMaximized);
  window.on('unmaximize', forwardMaximized);

  window.webContents.on('did-fail-load', ({ errorCode, errorDescription, url }) => {
    log.error('Main window failed to load:', errorCode, errorDescription, addressProtocol(url));
  });

  if (store) setupWindowStatePersistence(store, window, shell.displays);
  attachSpellcheckContextMenu(shell.menus, window.webContents);
  attachNavigationGuard(window.webContents, pagePolicy, 'main');
  return window;
}

/** Raises a window above the program that the operator has come from, such as a browser. */
export function bringToFront(app: ShellApp, window: ShellWindow): void {
  if (window.isDestroyed()) return;

  // Focusing the window alone often leaves it behind the browser on macOS.
  app.focus({ steal: true });
  focusWindow(window);
}

/** Restores and focuses a window that the operator has asked for. */
export function focusWindow(window: ShellWindow): void {
  if (window.isMinimized()) window.restore();
  window.focus();
}
