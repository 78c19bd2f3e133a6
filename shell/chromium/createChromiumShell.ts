/*
 * Assembles one `Shell` out of a ChromiumApp and the services around it, so that callers use one
 * interface for all of them. The app supplies the windows, message router, displays and scheme
 * handlers, while dialogs, power and theme are built on the app or its windows. Menu calls do
 * nothing, and such gaps are reported in a set of missing capabilities that a caller can consult.
 */
import { createAbsentUpdater } from '../common/absentUpdater';
import type { Capability, Shell } from '../shell';
import type { ShellUpdater } from '../updater';
import { ChromiumApp, type ChromiumHostOptions } from './ChromiumApp';
import { createDialogs } from './dialogs/createDialogs';
import { desktop } from './system/desktop';
import { network } from './system/network';
import { PagePower, PageTheme } from './system/pageServices';
import { createSecrets, openSystemVault } from './system/secrets';

/** What a browser cannot do, and what happens in its place. */
const MISSING: Record<Capability, string> = {
  windowOpacity: 'Windows appear at once instead of fading in.',
  windowLevels: 'No window stays on top of other programs.',
  transparentWindows: 'Every window is opaque and takes the pointer.',
  framelessWindows: 'A frameless window that fills a display goes full screen; any other keeps its frame.',
  nativeMenus: "There is no menu bar, and text fields have the browser's own menu.",
  responseHeaderRewriting: 'Pages get responses from the network as they were sent.',
  deepLinkRegistration: 'Links reach the program only on its command line.',
  unlockEvents: 'Unlocking the screen is not announced.',
  crashDumps: 'A crashed process leaves nothing but its reason.',
  updates: 'The program is updated by whoever installed it, unless they supply an updater.',
};

/**
 * The `in` check brings the strings of `Object.keys` back to the union, which their type has lost.
 */
const isCapability = (name: string): name is Capability => name in MISSING;

/** Node drives an installed Chromium, Chrome or Edge over the DevTools pipe. */
export function createChromiumShell(options: ChromiumHostOptions, updater?: ShellUpdater): Shell {
  const app = new ChromiumApp(options);
  // The power and theme services below get the same `windows` object that the caller does.
  const { windows, schemeHandlers } = app;

  // Each key of `MISSING` is reported, except that `updates` drops out when the caller passes an
  // updater. Without one, the absent updater fills the slot, so `updater` is there in both cases.
  return {
    missingCapabilities: new Set(
      Object.keys(MISSING)
        .filter(isCapability)
        .filter((name) => !(name === 'updates' && updater)),
    ),
    isBrowserApart: true,
    app,
    windows,
    messaging: app.router,
    schemes: {
      // Served under the page's own origin, they have its privileges.
      registerPrivileged() {},
      // The handlers are kept by the app, not by this object.
      handle: (scheme, handler) => schemeHandlers.add(scheme, handler),
    },
    network,
    displays: app.displays,
    dialogs: createDialogs(app),
    menus: { setApplicationMenu() {}, setAboutPanelOptions() {}, popup() {} },
    power: new PagePower(windows),
    theme: new PageTheme(windows),
    secrets: createSecrets(openSystemVault),
    desktop,
    updater: updater ?? createAbsentUpdater(),
  };
}
