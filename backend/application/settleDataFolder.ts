import { join } from 'node:path';
import { errorCode } from '@shared/utils/errorName';
import type { ShellApp } from '@shell/app';
import { getAppPaths, setAppPaths } from '../utils/appPaths';
import { fileLogger as log } from '../utils/fileLogger';
import { canonicalDirPathSync } from '../utils/files/pathSecurity';
import { resolveUserDataLocation, type UserDataLocation } from './userDataLocation';

/**
 * Loads `.env` and decides where this launch keeps its data. Nothing may be logged before the move: an open
 * log file inside the folder would make it fail on Windows. Answers whether the program may go on: a run that was
 * given a folder of its own must never reach the church's data.
 */
export function settleDataFolder(app: ShellApp): boolean {
  loadEnvironmentFile(join(app.getAppPath(), '.env'));

  const override = app.isInstalled ? undefined : process.env.OV_USER_DATA_DIR;
  const location: UserDataLocation = override
    ? { dir: override, outcome: 'overridden', level: 'none' }
    : resolveUserDataLocation(app.getPath('appData'));

  // The containment checks compare real paths, so the folder must go by its one real spelling.
  try {
    useDataFolder(app, canonicalDirPathSync(location.dir));
  } catch (error) {
    useDataFolder(app, location.dir);
    log.warn('userData path canonicalization failed (keeping the reported path):', {
      code: errorCode(error),
    });
  }

  if (override && app.getPath('userData') !== getAppPaths().userData) {
    console.error(`Orvane could not use the data folder ${override}, and stops rather than open another.`);
    return false;
  }
  reportLocation(location);
  return true;
}

function loadEnvironmentFile(path: string): void {
  try {
    process.loadEnvFile(path);
  } catch {
    // The file is optional.
  }
}

function useDataFolder(app: ShellApp, userData: string): void {
  app.setUserDataPath(userData);
  setAppPaths({ appRoot: app.getAppPath(), userData, isPackaged: app.isPackaged });
}

function reportLocation({ outcome, level, code }: UserDataLocation): void {
  if (outcome === 'check-failed') {
    log.warn('Data folder check failed; using the default folder this launch', { code });
  } else if (level === 'warn') {
    log.warn('Data folder not moved to its new name this launch', { outcome, code });
  } else if (level === 'info') {
    log.info('Data folder moved to its new name', { outcome });
  }
}
