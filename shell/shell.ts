import type { ShellApp } from './app';
import type { ShellDialogs } from './dialogs';
import type { ShellDisplays } from './displays';
import type { ShellMenus } from './menus';
import type { ShellMessaging } from './messaging';
import type { ShellNetwork, ShellSchemes } from './schemes';
import type { ShellDesktop, ShellPower, ShellSecrets, ShellTheme } from './system';
import type { ShellUpdater } from './updater';
import type { ShellWindows } from './windows';

/** What a host may be unable to do. A member that needs a missing capability does nothing. */
export type Capability =
  | 'windowOpacity'
  | 'windowLevels'
  | 'transparentWindows'
  | 'framelessWindows'
  | 'nativeMenus'
  | 'responseHeaderRewriting'
  | 'deepLinkRegistration'
  | 'unlockEvents'
  | 'crashDumps'
  | 'updates';

/**
 * Everything the main process asks of the desktop. Members mean what they mean in Electron unless they say
 * otherwise. Before `app.whenReady()` has resolved, only `app`, `messaging` and
 * `schemes.registerPrivileged` may be used.
 */
export interface Shell {
  readonly missingCapabilities: ReadonlySet<Capability>;
  /** Whether another process opens and paints the windows, so that work in this one cannot hold them back. */
  readonly isBrowserApart: boolean;
  readonly app: ShellApp;
  readonly windows: ShellWindows;
  readonly messaging: ShellMessaging;
  readonly schemes: ShellSchemes;
  readonly network: ShellNetwork;
  readonly displays: ShellDisplays;
  readonly dialogs: ShellDialogs;
  readonly menus: ShellMenus;
  readonly power: ShellPower;
  readonly theme: ShellTheme;
  readonly secrets: ShellSecrets;
  readonly desktop: ShellDesktop;
  readonly updater: ShellUpdater;
}
