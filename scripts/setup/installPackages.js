// Plain JavaScript for Node 20: this runs before the project's own Node and packages are installed.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('../..', import.meta.url));

function packagesOf(lockPath) {
  return existsSync(lockPath) ? JSON.parse(readFileSync(lockPath, 'utf8')).packages : {};
}

const installed = packagesOf(join(root, 'node_modules', '.package-lock.json'));
const isCurrent = Object.entries(packagesOf(join(root, 'package-lock.json'))).every(
  ([path, { version, optional }]) => path === '' || optional || installed[path]?.version === version,
);

if (!isCurrent) {
  console.log('Installing packages…');
  const { status } = spawnSync('npm ci --no-audit --no-fund', { cwd: root, stdio: 'inherit', shell: true });
  process.exit(status ?? 1);
}
