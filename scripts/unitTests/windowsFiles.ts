import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { basename, join, resolve, sep } from 'node:path';
import Database from 'better-sqlite3';
import 'sharp';

// For the tests of code that moves and deletes files: the calls refuse here what Windows refuses. What is open is read from a
// list that Linux keeps.

const OPEN_FILES = '/proc/self/fd';
const ILLEGAL_NAME = /[<>:"|?*]|[. ]$|^(con|prn|aux|nul|com\d|lpt\d)(\.|$)/i;

/** The files that the virus scanner is done with, each by what changes when it is written again. */
const scanned = new Set<string>();

const find = (path: string) => fs.lstatSync(path, { throwIfNoEntry: false });

function refuse(code: string, path: string, reason: string): never {
  throw Object.assign(new Error(`${code}: ${reason}, '${path}'`), { code, path });
}

/** What a test does to its files by itself is not judged. */
function isCalledByTest(): boolean {
  const calls = new Error().stack?.split('\n').slice(1) ?? [];
  const caller = calls.find((line) => !line.includes('windowsFiles'));
  return /\.test\.ts|\/testing\//.test(caller ?? '');
}

/** Undefined for a descriptor that has been closed since they were listed. */
function openFileOf(descriptor: string): string | undefined {
  try {
    return fs.readlinkSync(join(OPEN_FILES, descriptor));
  } catch {
    return undefined;
  }
}

function checkIsClosed(path: string): void {
  for (const descriptor of fs.readdirSync(OPEN_FILES)) {
    const open = openFileOf(descriptor);
    if (open === path || open?.startsWith(path + sep)) refuse('EBUSY', open, 'file is open');
  }
}

function filesIn(path: string): string[] {
  if (!find(path)?.isDirectory()) return [path];
  return fs.readdirSync(path).flatMap((name) => filesIn(join(path, name)));
}

/** New files are held until somebody has tried in vain to move or delete them. */
function checkIsScanned(path: string): void {
  const held = filesIn(path).filter((file) => {
    const stats = find(file);
    const written = `${stats?.ino} ${stats?.mtimeMs}`;
    const isNew = stats?.isFile() && stats.size > 0 && !scanned.has(written);
    scanned.add(written);
    return isNew;
  });
  if (held[0]) refuse('EBUSY', held[0], 'file is held by a virus scanner');
}

function checkRemoval(path: string): void {
  if (isCalledByTest()) return;
  checkIsClosed(path);
  checkIsScanned(path);
}

function checkRename(from: string, to: string): void {
  if (isCalledByTest() || !find(from)) return;
  if (ILLEGAL_NAME.test(basename(to))) refuse('ENOENT', to, 'no file can have this name');
  if (find(to)?.isDirectory()) refuse('EPERM', to, 'a folder is in the way');
  checkIsClosed(from);
  checkIsClosed(to);
  checkIsScanned(from);
}

const { renameSync, rmSync } = fs;
const { rename, rm } = fs.promises;

Object.assign(fs, {
  renameSync(from: string, to: string) {
    checkRename(resolve(from), resolve(to));
    renameSync(from, to);
  },
  rmSync(path: string, options?: fs.RmOptions) {
    checkRemoval(resolve(path));
    rmSync(path, options);
  },
});
Object.assign(fs.promises, {
  async rename(from: string, to: string) {
    checkRename(resolve(from), resolve(to));
    await rename(from, to);
  },
  async rm(path: string, options?: fs.RmOptions) {
    checkRemoval(resolve(path));
    await rm(path, options);
  },
});
syncBuiltinESMExports();

// The libraries choose their binaries by the platform: the one above as it loads, and this one when it first opens a database.
new Database(':memory:').close();
Object.defineProperty(process, 'platform', { value: 'win32' });
