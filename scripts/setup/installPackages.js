// Plain JavaScript for Node 20: this runs before the project's own Node and packages are installed.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('../..', import.meta.url));
const packages = join(root, 'node_modules');
const ownNode = join(packages, 'node', 'bin', process.platform === 'win32' ? 'node.exe' : 'node');

/** The major version that the program is written for. */
const NODE_MAJOR = 24;

function packagesOf(lockPath) {
  return existsSync(lockPath) ? JSON.parse(readFileSync(lockPath, 'utf8')).packages : {};
}

function areInstalled() {
  const installed = packagesOf(join(packages, '.package-lock.json'));
  return Object.entries(packagesOf(join(root, 'package-lock.json'))).every(
    ([path, { version, optional }]) => path === '' || optional || installed[path]?.version === version,
  );
}

function npm(args, stdio) {
  return spawnSync(`npm ${args} --loglevel=error --no-audit --no-fund`, { cwd: root, stdio, shell: true });
}

// npm itself must not run on the project's Node either, which it is about to replace.
process.env.PATH = process.env.PATH?.split(delimiter)
  .filter((folder) => !folder.startsWith(packages))
  .join(delimiter);

const isCurrent = areInstalled();
if (!isCurrent) {
  console.log('Installing packages. The first time, this takes a few minutes.');
  // Every native package brings its binaries. Their scripts would only try to compile them anew.
  const { status } = npm('ci --ignore-scripts', 'inherit');
  if (status !== 0) process.exit(status ?? 1);
}

const isNodeNewEnough = Number.parseInt(process.versions.node, 10) >= NODE_MAJOR;
if (!existsSync(ownNode) && !(isCurrent && isNodeNewEnough)) {
  console.log("Installing the program's own Node.");
  const { stdout, stderr } = npm('rebuild node', 'pipe');

  if (!existsSync(ownNode) && !isNodeNewEnough) {
    console.error(`${stdout}${stderr}`);
    console.error(
      `This Node could not be installed. If there is none for this computer, install Node ${NODE_MAJOR} or later yourself, and start again.`,
    );
    process.exit(1);
  }
}
