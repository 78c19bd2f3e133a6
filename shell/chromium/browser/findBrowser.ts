import { accessSync, closeSync, constants, openSync, readSync, realpathSync, statSync } from 'node:fs';
import { basename, delimiter, join } from 'node:path';

const COMMANDS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge'];
const MAC_APPS = ['Chromium', 'Google Chrome', 'Microsoft Edge'];
const WINDOWS_PROGRAMS = ['Google/Chrome/Application/chrome.exe', 'Microsoft/Edge/Application/msedge.exe'];

/** In this order, since the settings lie in the profile of the browser that was used before. */
function candidates(env: NodeJS.ProcessEnv): string[] {
  if (env.ORVANE_BROWSER) return [env.ORVANE_BROWSER];

  if (process.platform === 'darwin') {
    return MAC_APPS.map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`);
  }

  if (process.platform === 'win32') {
    const roots = [env.ProgramFiles, env['ProgramFiles(x86)'], env.LOCALAPPDATA];
    return WINDOWS_PROGRAMS.flatMap((program) =>
      roots.flatMap((root) => (root ? [join(root, program)] : [])),
    );
  }

  const folders = env.PATH?.split(delimiter) ?? [];
  return COMMANDS.flatMap((command) => folders.map((folder) => join(folder, command)));
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.R_OK | constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

/** Longer than the script that Ubuntu installs in place of a browser. */
const SCRIPT_BYTES = 4096;

/** A browser that the system confines, so that it cannot write to the data folder. */
function isSnap(path: string): boolean {
  const realPath = realpathSync(path);
  if (basename(realPath) === 'snap' || realPath.startsWith('/snap/')) return true;

  const text = readStart(realPath);
  return text.startsWith('#!') && text.includes('/snap/bin/');
}

function readStart(path: string): string {
  const bytes = Buffer.alloc(SCRIPT_BYTES);
  const file = openSync(path, 'r');
  try {
    return bytes.toString('latin1', 0, readSync(file, bytes));
  } finally {
    closeSync(file);
  }
}

/** The executable named by `ORVANE_BROWSER`, or else an installed Chromium, Chrome or Edge. */
export function findBrowser(): string | undefined {
  return candidates(process.env).find((path) => isProgram(path) && !isSnap(path));
}

/** What to do when `findBrowser` finds none. */
export function explainMissingBrowser(): string {
  const { ORVANE_BROWSER } = process.env;
  const hasSnap = candidates(process.env).some(isProgram);

  if (ORVANE_BROWSER) {
    const fault = hasSnap ? 'is a snap, which cannot write to the data folder' : 'is no program';
    return `ORVANE_BROWSER names ${ORVANE_BROWSER}, which ${fault}. Give it the path of Chromium, Chrome or Edge, or take it away to use the one that is installed.`;
  }
  return hasSnap
    ? 'The Chromium on this computer is a snap, which cannot write to the data folder. Install Chrome or Edge from the site of its maker, or name another browser in ORVANE_BROWSER.'
    : 'There is no browser for Orvane to run in. Install Chrome or Edge from the site of its maker or, on Debian, run "sudo apt-get install chromium".';
}
