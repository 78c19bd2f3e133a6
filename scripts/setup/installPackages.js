// Plain JavaScript for Node 20: this runs before the project's own Node and packages are installed.
import { spawnSync } from 'node:child_process';
import { copyFileSync, existsSync, mkdirSync, renameSync, rmSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { arePackagesCurrent, ROOT } from './installedPackages.js';

const PACKAGES = join(ROOT, 'node_modules');
/** The new packages come here, and take the place of the installed ones when they are whole. */
const ARRIVALS = join(ROOT, '.cache', 'new-packages');
const REPLACED = join(ROOT, '.cache', 'old-packages');

/** The major version that the program is written for. */
const NODE_MAJOR = 24;
const isNodeNewEnough = Number.parseInt(process.versions.node, 10) >= NODE_MAJOR;

/** A virus scanner holds new files for a while. */
const MOVE_ATTEMPTS = 20;
const MOVE_RETRY_MS = 500;

const nodeIn = (folder) =>
  join(folder, 'node_modules', 'node', 'bin', process.platform === 'win32' ? 'node.exe' : 'node');

function npm(args, stdio, cwd) {
  return spawnSync(`npm ${args} --loglevel=error --no-audit --no-fund`, { cwd, stdio, shell: true });
}

/** Without a network, an installation would go on trying for minutes. */
function isRegistryInReach() {
  const { status, stderr } = npm('ping --fetch-retries=0 --fetch-timeout=10000', 'pipe', ROOT);
  return status === 0 || /code E\d{3}/.test(stderr);
}

function installNode(folder) {
  console.log("Installing the program's own Node.");
  const { stdout, stderr } = npm('rebuild node', 'pipe', folder);
  if (existsSync(nodeIn(folder)) || isNodeNewEnough) return true;

  console.error(`${stdout}${stderr}`);
  console.error(
    `This Node could not be installed. If there is none for this computer, install Node ${NODE_MAJOR} or later yourself, and start again.`,
  );
  return false;
}

/** Electron comes at its first use. Where the installed one has come, the new one must too. */
function installElectron() {
  if (!existsSync(join(PACKAGES, 'electron', 'path.txt'))) return true;
  const node = existsSync(nodeIn(ARRIVALS)) ? nodeIn(ARRIVALS) : process.execPath;
  const script = join(ARRIVALS, 'node_modules', 'electron', 'install.js');
  return spawnSync(node, [script], { stdio: 'inherit' }).status === 0;
}

function fetchPackages() {
  rmSync(ARRIVALS, { recursive: true, force: true });
  mkdirSync(ARRIVALS, { recursive: true });
  for (const name of ['package.json', 'package-lock.json', '.npmrc']) {
    if (existsSync(join(ROOT, name))) copyFileSync(join(ROOT, name), join(ARRIVALS, name));
  }

  // Every native package brings its binaries. Their scripts would only try to compile them anew.
  const source = isRegistryInReach() ? '' : ' --offline';
  const { status } = npm(`ci --ignore-scripts${source}`, 'inherit', ARRIVALS);
  return status === 0 && installNode(ARRIVALS) && installElectron();
}

function move(from, to) {
  for (let attempt = 1; ; attempt++) {
    try {
      return renameSync(from, to);
    } catch (error) {
      if (attempt === MOVE_ATTEMPTS) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, MOVE_RETRY_MS);
    }
  }
}

function replacePackages() {
  rmSync(REPLACED, { recursive: true, force: true });
  const hasOld = existsSync(PACKAGES);
  try {
    if (hasOld) move(PACKAGES, REPLACED);
    move(join(ARRIVALS, 'node_modules'), PACKAGES);
  } catch (error) {
    console.error(
      `The new packages could not take their place (${error.code}). Quit Orvane and start again.`,
    );
    if (hasOld && !existsSync(PACKAGES)) move(REPLACED, PACKAGES);
    return false;
  }
  for (const folder of [ARRIVALS, REPLACED]) rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  return true;
}

/** `npm start` can do without the new packages: with the installed ones it opens what it built last. */
const canOpenLastBuild = () =>
  process.argv.includes('--or-last-build') &&
  existsSync(PACKAGES) &&
  existsSync(join(ROOT, 'dist', 'main-chromium.js'));

// npm itself must not run on the project's Node either, which it is about to replace.
process.env.PATH = process.env.PATH?.split(delimiter)
  .filter((folder) => !folder.startsWith(PACKAGES))
  .join(delimiter);

if (arePackagesCurrent()) {
  if (!existsSync(nodeIn(ROOT)) && !isNodeNewEnough && !installNode(ROOT)) process.exit(1);
} else {
  console.log('Installing packages. The first time, this takes a few minutes.');

  if (!(fetchPackages() && replacePackages())) {
    if (!canOpenLastBuild()) {
      console.error('The packages could not be installed. Without internet, start again once it is back.');
      process.exit(1);
    }
    console.log('Orvane opens as it was before its update. The next start with internet completes that.');
  }
}
