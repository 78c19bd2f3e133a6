import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { writeFileAtomicSync } from '../../utils/files/writeFileAtomic';

const INSTALL_MARKER_FILENAME = 'install-marker.json';

interface FirstRunInputs {
  userDataPath: string;
  version: string;
  /** Taken before this launch opened any database. */
  userDataExistedAtLaunch: boolean;
}

export function hasInstallMarker(userDataPath: string): boolean {
  return existsSync(join(userDataPath, INSTALL_MARKER_FILENAME));
}

/** Any marker means "not fresh", even a damaged one: a sample service must never land in a library in use. */
export function resolveFirstRun({ userDataPath, version, userDataExistedAtLaunch }: FirstRunInputs) {
  if (hasInstallMarker(userDataPath)) return { fresh: false };

  const marker = {
    firstLaunchAt: new Date().toISOString(),
    firstLaunchVersion: version,
    existingInstall: userDataExistedAtLaunch,
  };
  writeFileAtomicSync(join(userDataPath, INSTALL_MARKER_FILENAME), JSON.stringify(marker, null, 2));
  return { fresh: !userDataExistedAtLaunch };
}
