import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { writeFileAtomicSync } from '../../utils/writeFileAtomic';

const INSTALL_MARKER_FILENAME = 'install-marker.json';

interface FirstRunInputs {
  userDataPath: string;
  version: string;
  /** Taken before this launch opened any database. */
  userDataExistedAtLaunch: boolean;
}

/** Any marker means "not fresh", even a damaged one: a sample service must never land in a library in use. */
export function resolveFirstRun({ userDataPath, version, userDataExistedAtLaunch }: FirstRunInputs) {
  const path = join(userDataPath, INSTALL_MARKER_FILENAME);
  if (existsSync(path)) return { fresh: false };

  const marker = {
    firstLaunchAt: new Date().toISOString(),
    firstLaunchVersion: version,
    existingInstall: userDataExistedAtLaunch,
  };
  writeFileAtomicSync(path, JSON.stringify(marker, null, 2));
  return { fresh: !userDataExistedAtLaunch };
}
