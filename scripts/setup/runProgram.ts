import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { defaultPaths, PROFILE_FOLDER } from '@shell/chromium/system/paths';
import { DIST, ROOT } from '../build/project';
import { BROWSER, ensureTools, stop, VIRTUAL_DISPLAY } from './systemTools';
import { isDesktopRunning, openVirtualDisplay } from './virtualDisplay';

interface Host {
  executable: string;
  script: string;
}

/** Node's own switch for this says so at every start without such a file, and most have none. */
export function loadSettingsFile(): void {
  const path = join(ROOT, '.env');
  if (existsSync(path)) process.loadEnvFile(path);
}

function electronHost(): Host | null {
  try {
    // Outside Electron its package is the path of the executable, which it downloads on first use.
    return { executable: createRequire(import.meta.url)('electron'), script: 'main-electron.js' };
  } catch {
    console.log(
      'Electron could not be downloaded; using an installed browser instead, which has settings of its own.',
    );
    return null;
  }
}

function chromiumHost(): Host {
  ensureTools(BROWSER);
  return { executable: process.execPath, script: 'main-chromium.js' };
}

export function lacksDisplay(): boolean {
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  return process.platform === 'linux' && !DISPLAY && !WAYLAND_DISPLAY;
}

/** Neither host can read the other's settings and sign-in, so a church stays with the one that it has set up. */
function isSetUpInBrowser(): boolean {
  const dataFolder = process.env.OV_USER_DATA_DIR || defaultPaths().userData;
  const hasElectronSettings = existsSync(join(dataFolder, 'Local Storage'));
  return existsSync(join(dataFolder, PROFILE_FOLDER)) && !hasElectronSettings;
}

/**
 * Electron on macOS and Windows and a browser on Linux, unless `ORVANE_HOST` names the other or Electron comes only after
 * a browser has been set up in its place.
 */
export function chooseHost(): Host {
  const { ORVANE_HOST } = process.env;
  const isLinux = process.platform === 'linux';
  if (lacksDisplay()) {
    // An unseen program would answer for the one that is started at the desktop.
    if (isDesktopRunning())
      stop('There is no display: run this from a desktop session, or as "xvfb-run npm start".');
    ensureTools(VIRTUAL_DISPLAY);
  }

  if (ORVANE_HOST ? ORVANE_HOST !== 'electron' : isLinux) return chromiumHost();
  if (!ORVANE_HOST && isSetUpInBrowser()) {
    console.log(
      'Orvane stays in the browser, which holds its settings. To use Electron and set it up anew, put the line ORVANE_HOST=electron into the file .env in this folder.',
    );
    return chromiumHost();
  }
  return electronHost() ?? chromiumHost();
}

/**
 * Otherwise each thread that has worked on photos keeps freed memory of its own: a dozen photos of 12 megapixels left the
 * main process with some 430 MiB. The image library takes the first limit as leave to use every core for one photo, at
 * the show's expense, hence the second.
 */
const FRUGAL_IMPORTS =
  process.platform === 'linux' ? { MALLOC_ARENA_MAX: '2', VIPS_CONCURRENCY: '1' } : undefined;

/** Runs the built program, with this command's arguments unless told others, and answers its exit status. */
export async function runProgram(
  { executable, script }: Host,
  env: NodeJS.ProcessEnv,
  args = process.argv.slice(2),
): Promise<number> {
  const display = lacksDisplay() ? await openVirtualDisplay() : undefined;
  const program = spawn(executable, [join(DIST, script), ...args], {
    stdio: 'inherit',
    // Some editors set this in their terminals, and Electron then starts as plain Node.
    env: {
      ...FRUGAL_IMPORTS,
      ...process.env,
      ...(display && { DISPLAY: display.name }),
      ELECTRON_RUN_AS_NODE: undefined,
      ...env,
    },
  });

  // An interrupt reaches the program by itself, and it takes a moment to save.
  process.on('SIGINT', () => {});
  process.on('SIGTERM', () => program.kill());

  const [status] = await once(program, 'exit');
  display?.close();
  return status ?? 1;
}
