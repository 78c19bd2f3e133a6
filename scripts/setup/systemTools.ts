import { spawnSync } from 'node:child_process';
import { findBrowser } from '@shell/chromium/browser/findBrowser';

interface Tool {
  isInstalled(): boolean;
  debianPackage: string;
  advice: string;
}

const succeeds = (command: string, ...args: string[]) => spawnSync(command, args).status === 0;

export const BROWSER: Tool = {
  isInstalled: () => findBrowser() !== undefined,
  debianPackage: 'chromium',
  advice:
    'Install Chromium, Chrome or Edge (on Debian: sudo apt-get install chromium), or set ORVANE_BROWSER.',
};

export const FFMPEG: Tool = {
  isInstalled: () => succeeds('ffmpeg', '-version'),
  debianPackage: 'ffmpeg',
  advice: 'Install ffmpeg, which makes the test media (on Debian: sudo apt-get install ffmpeg).',
};

export function stop(advice: string): never {
  console.error(advice);
  process.exit(1);
}

/** Only as root, or where sudo asks for no password. */
function installOnDebian(packages: string[]): void {
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo', '-n'];
  const aptGet = [...asRoot, 'apt-get'];
  if (process.platform !== 'linux' || !succeeds('env', ...aptGet, '--version')) return;

  console.log(`Installing ${packages.join(' and ')}…`);
  const run = (...args: string[]) =>
    spawnSync('env', ['DEBIAN_FRONTEND=noninteractive', ...aptGet, '-qq', ...args], { stdio: 'inherit' });
  run('update');
  run('install', '-y', '--no-install-recommends', ...packages);
}

/** Installs the tools that are missing, or ends with one line on what to do. */
export function ensureTools(...tools: Tool[]): void {
  const missing = tools.filter((tool) => !tool.isInstalled());
  if (missing.length > 0) installOnDebian(missing.map((tool) => tool.debianPackage));

  const stillMissing = missing.find((tool) => !tool.isInstalled());
  if (stillMissing) stop(stillMissing.advice);
}
