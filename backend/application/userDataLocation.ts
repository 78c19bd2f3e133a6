/*
 * Chooses which of two sibling folders holds the user's data, and renames the former one to the
 * current name when nothing stands in the way. Control runs from checks on both folders, through a
 * look for library files or a running app, to the rename. A check that throws leads to a fallback
 * folder. Disk access goes through UserDataFs, so a caller can pass its own.
 */
import { existsSync, readlinkSync, renameSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { errorCode } from '@shared/utils/errorName';

const USER_DATA_DIR_NAME = 'Orvane';
const LEGACY_USER_DATA_DIR_NAME = 'kesrin';
const LIBRARY_MARKERS = ['timeline.db', 'library.db'];

export interface UserDataFs {
  /** Throws for any failure other than a missing path. */
  isDirectory(path: string): boolean;
  fileExists(path: string): boolean;
  rename(from: string, to: string): void;
  isHeldByRunningApp(dir: string): boolean;
}

export interface UserDataLocation {
  dir: string;
  outcome: string;
  level: 'none' | 'info' | 'warn';
  code?: string;
}

export const nodeUserDataFs: UserDataFs = {
  // A missing path gives undefined and so false. Other failures, such as denied access, still
  // throw and reach the fallback in resolveUserDataLocation.
  isDirectory: (path) => statSync(path, { throwIfNoEntry: false })?.isDirectory() ?? false,
  fileExists: existsSync,
  rename: renameSync,
  isHeldByRunningApp,
};

function holdsLibrary(dir: string, fs = nodeUserDataFs): boolean {
  return LIBRARY_MARKERS.some((name) => fs.fileExists(join(dir, name)));
}

/** Chooses the data folder, and moves it from its former name in one rename when that is safe. */
export function resolveUserDataLocation(appDataDir: string, fs = nodeUserDataFs): UserDataLocation {
  const current = join(appDataDir, USER_DATA_DIR_NAME);
  const former = join(appDataDir, LEGACY_USER_DATA_DIR_NAME);

  try {
    return chooseFolder(current, former, fs);
  } catch (error) {
    const dir = fs.fileExists(former) && !holdsLibrary(current, fs) ? former : current;
    return { dir, outcome: 'check-failed', level: 'warn', code: errorCode(error) };
  }
}

function chooseFolder(current: string, former: string, fs: UserDataFs): UserDataLocation {
  const hasFormer = fs.isDirectory(former);
  const hasCurrent = fs.isDirectory(current);

  if (!hasFormer)
    return { dir: current, outcome: hasCurrent ? 'already-moved' : 'fresh-install', level: 'none' };

  if (hasCurrent) {
    // With both folders present nothing is renamed or merged; one marker file in the current
    // folder is enough to choose it.
    return holdsLibrary(current, fs)
      ? { dir: current, outcome: 'new-has-library-old-also-exists', level: 'warn' }
      : { dir: former, outcome: 'kept-old-new-has-no-library', level: 'warn' };
  }

  if (fs.isHeldByRunningApp(former)) return { dir: former, outcome: 'kept-old-app-running', level: 'warn' };
  return moveFolder(current, former, fs);
}

function moveFolder(current: string, former: string, fs: UserDataFs): UserDataLocation {
  try {
    fs.rename(former, current);
    return { dir: current, outcome: 'moved', level: 'info' };
  } catch (error) {
    const code = errorCode(error);

    // The disk decides here, not the error code: as long as the former folder is still there, it
    // stays in use.
    if (fs.isDirectory(former))
      return { dir: former, outcome: 'kept-old-rename-failed', level: 'warn', code };
    if (fs.isDirectory(current))
      return { dir: current, outcome: 'moved-by-other-launch', level: 'info', code };
    return { dir: current, outcome: 'both-missing-after-failed-rename', level: 'warn', code };
  }
}

/** Every doubtful case counts as held, which costs one more launch in the former folder. */
function isHeldByRunningApp(dir: string): boolean {
  // On Windows the rename of a folder in use fails by itself.
  if (process.platform === 'win32') return false;

  try {
    // The process id is the digits after the last hyphen of the link's target: `host-4321` gives
    // 4321.
    const pid = /-(\d+)$/.exec(readlinkSync(join(dir, 'SingletonLock')))?.[1];
    // Signal 0 delivers nothing and only tests whether the process exists.
    if (pid !== undefined) process.kill(Number(pid), 0);
    return true;
  } catch (error) {
    // ENOENT means no lock and ESRCH a lock whose process is gone. Anything else, such as EPERM
    // from another user's process, counts as held.
    return !['ENOENT', 'ESRCH'].includes(errorCode(error));
  }
}
