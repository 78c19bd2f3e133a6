import type { ShellUpdater, UpdaterEvents } from '../updater';
import { Emitter } from './Emitter';

/** For a host on which something else keeps the program up to date. */
export function createAbsentUpdater(): ShellUpdater {
  return Object.assign(new Emitter<UpdaterEvents>(), {
    configure() {},
    checkForUpdates: async () => null,
    quitAndInstall() {},
    setInstallsOnQuit() {},
  });
}
