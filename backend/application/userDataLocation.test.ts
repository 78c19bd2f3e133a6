/*
 * Runs `resolveUserDataLocation` on real temporary folders and checks both the chosen folder and
 * the reported outcome. Single file operations are replaced where a failure or a race is needed.
 */
import { existsSync, mkdirSync, renameSync, symlinkSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { expect, it } from 'vitest';
import { tempFolder } from '../testing/tempFolder';
import { nodeUserDataFs, resolveUserDataLocation, type UserDataFs } from './userDataLocation';

/**
 * The files are empty, as these cases depend on which names exist.
 */
function appDataWith(...files: string[]): string {
  const appData = tempFolder();
  for (const file of files) {
    mkdirSync(dirname(join(appData, file)), { recursive: true });
    writeFileSync(join(appData, file), '');
  }
  return appData;
}

/**
 * Compares the folder's last part only, because the temporary path differs from run to run.
 */
function resolve(appData: string, overrides?: Partial<UserDataFs>) {
  const { dir, outcome } = resolveUserDataLocation(appData, { ...nodeUserDataFs, ...overrides });
  return [basename(dir), outcome];
}

function refuse(): never {
  throw Object.assign(new Error('refused'), { code: 'EPERM' });
}

// A new folder without a library does not win over the former one, but one with a library does.
it.each([
  [[], 'Orvane', 'fresh-install'],
  [['Orvane/library.db'], 'Orvane', 'already-moved'],
  [['kesrin/timeline.db'], 'Orvane', 'moved'],
  [['kesrin/timeline.db', 'Orvane/other'], 'kesrin', 'kept-old-new-has-no-library'],
  [['kesrin/timeline.db', 'Orvane/library.db'], 'Orvane', 'new-has-library-old-also-exists'],
  [['kesrin/SingletonLock'], 'kesrin', 'kept-old-app-running'],
])('with %j uses %s (%s)', (files, folder, outcome) => {
  const appData = appDataWith(...files);

  expect(resolve(appData)).toEqual([folder, outcome]);
  // For a fresh install the folder is only named, not created, so with no files it must not exist.
  expect(existsSync(join(appData, folder))).toBe(files.length > 0);
});

// The lock is a link whose target ends in a process id. This process's own id is alive, a target
// without an id counts as running too, and an id with no live process does not block the move.
it.each([
  [`host-${process.pid}`, 'kept-old-app-running'],
  ['host', 'kept-old-app-running'],
  ['host-99999999', 'moved'],
])('reads the former folder’s lock %s as %s', (target, outcome) => {
  const appData = appDataWith('kesrin/timeline.db');
  symlinkSync(target, join(appData, 'kesrin/SingletonLock'));

  expect(resolve(appData)[1]).toBe(outcome);
});

it('stays with the library when the move or a look-up fails', () => {
  // A new folder for each case, since a successful move changes it.
  const former = () => appDataWith('kesrin/timeline.db');
  // Moves the folder and then fails, as if another launch had got there first.
  const loseRace = (from: string, to: string) => {
    renameSync(from, to);
    refuse();
  };

  expect(resolve(former(), { rename: refuse })).toEqual(['kesrin', 'kept-old-rename-failed']);
  expect(resolve(former(), { rename: loseRace })).toEqual(['Orvane', 'moved-by-other-launch']);
  expect(resolve(former(), { isDirectory: refuse })).toEqual(['kesrin', 'check-failed']);
  // The same failure must give the new folder when the library is already there.
  expect(resolve(appDataWith('Orvane/timeline.db'), { isDirectory: refuse })).toEqual([
    'Orvane',
    'check-failed',
  ]);
});
