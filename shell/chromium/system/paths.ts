/*
 * Builds the table of folders from a home folder and environment variables, both of which a caller
 * may pass in; the platform and the temporary folder come from the running system.
 */
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import type { PathName } from '../../app';

/** The browser's profile, inside the data folder. */
export const PROFILE_FOLDER = 'browser-profile';
/** Inside the profile folder. */
export const CAPTURE_PROFILE_FOLDER = 'capture';

function appDataPath(home: string, env: NodeJS.ProcessEnv): string {
  if (process.platform === 'darwin') return join(home, 'Library', 'Application Support');
  if (process.platform === 'win32') return env.APPDATA ?? join(home, 'AppData', 'Roaming');
  // An empty variable counts as unset here: with `??`, joining it to the program's folder would
  // give a relative path.
  return env.XDG_CONFIG_HOME || join(home, '.config');
}

export function defaultPaths(home = homedir(), env = process.env): Record<PathName, string> {
  const appData = appDataPath(home, env);

  return {
    home,
    appData,
    userData: join(appData, 'Orvane'),
    temp: tmpdir(),
    documents: join(home, 'Documents'),
    downloads: join(home, 'Downloads'),
  };
}
