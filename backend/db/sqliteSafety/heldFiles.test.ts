/*
 * Checks that backup rotation and recovery survive files that refuse to be moved or deleted for a
 * while. The refusals are simulated by patching the file functions and the platform name, while
 * the databases and backups on disk are real. The patches reach the whole process, so they must be
 * undone after every test.
 */
import fs, { readFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { afterEach, expect, it, vi } from 'vitest';
import { overwriteWithJunk } from '../testing/damage';
import { hasAnyTable, openWalConnection } from './connection';
import { openWithRecovery } from './openWithRecovery';
import { KEEP_DATA_RECOVERY } from './recoveryPolicy';
import { existingBackupPaths } from './sqliteFiles';
import { songFile, titlesIn } from './testing/songFile';

const { platform } = process;
const runOn = (value: NodeJS.Platform) => Object.defineProperty(process, 'platform', { value });

/** Windows refuses to move or delete a file that a virus scanner holds: here, each one so many times. */
function holdEachFile(refusals: number): void {
  const refused = new Map<string, number>();
  const refuseAtFirst = (path: fs.PathLike) => {
    const count = refused.get(String(path)) ?? 0;
    refused.set(String(path), count + 1);
    // With two refusals, the first and second calls on a path see counts 0 and 1 and throw; the
    // third sees 2 and goes through. A path that doesn't exist is not refused.
    if (fs.existsSync(path) && count < refusals) throw Object.assign(new Error('held'), { code: 'EBUSY' });
  };

  // Taken before the spies are set, or the mocks would call themselves.
  const { renameSync, rmSync } = fs;
  vi.spyOn(fs, 'renameSync').mockImplementation((from, to) => {
    refuseAtFirst(from);
    renameSync(from, to);
  });
  vi.spyOn(fs, 'rmSync').mockImplementation((path, options) => {
    refuseAtFirst(path);
    rmSync(path, options);
  });
  // Modules that import these functions by name see the patched ones only after this call, and the
  // real ones again only after the same call in letGo.
  syncBuiltinESMExports();
  runOn('win32');
}

function letGo(): void {
  runOn(platform);
  vi.restoreAllMocks();
  syncBuiltinESMExports();
}

afterEach(letGo);

function withThreeBackups() {
  const file = songFile();
  for (const title of 'abc') {
    file.add(title);
    file.backUp();
  }
  // Only the live file has this title; the backups hold "abc", "ab" and "a", newest first.
  file.add('d');
  return { ...file, history: () => existingBackupPaths(file.files).map((path) => titlesIn(path).join('')) };
}

it('backs up and restores though a scanner holds each file for a moment', () => {
  const { files, backUp, history, namesWith } = withThreeBackups();
  holdEachFile(2);

  backUp();
  expect(history()).toEqual(['abcd', 'abc', 'ab']);

  overwriteWithJunk(files.db);
  const { db, outcome } = openWithRecovery({
    files,
    check: 'full',
    policy: KEEP_DATA_RECOVERY,
    openConnection: openWalConnection,
    // A probe without tables must answer null, because recovery would take false for usable
    // contents.
    inspectBackup: (probe) => hasAnyTable(probe) || null,
  });
  expect([outcome, titlesIn(db)]).toEqual(['restored-from-backup', [...'abcd']]);
  db.close();
  expect(namesWith('.corrupt-').map((name) => readFileSync(`${files.dir}/${name}`, 'utf8'))).toEqual([
    expect.stringMatching(/^not a database/),
  ]);
});

it('loses no older backup to rotations that fail, and goes on once the files are free', () => {
  const { backUp, history, namesWith } = withThreeBackups();

  holdEachFile(Number.POSITIVE_INFINITY);
  // The second attempt shows that what a failed rotation leaves behind doesn't cost a generation
  // on the next one.
  for (let attempt = 0; attempt < 2; attempt++) expect(backUp).toThrow('held');
  letGo();
  expect(history()).toEqual(['abc', 'ab', 'a']);

  backUp();
  expect(history()).toEqual(['abcd', 'abc', 'ab']);
  // Counting by prefix also catches leftovers that the history would not list.
  expect(namesWith('library.bak')).toHaveLength(3);
});
