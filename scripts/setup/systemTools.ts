import { spawnSync } from 'node:child_process';
import { explainMissingBrowser, findBrowser } from '@shell/chromium/browser/findBrowser';

interface Tool {
  isInstalled(): boolean;
  /** None where it would not help. */
  debianPackage?: string;
  advice(): string;
}

const succeeds = (command: string, ...args: string[]) => spawnSync(command, args).status === 0;

export const BROWSER: Tool = {
  isInstalled: () => findBrowser() !== undefined,
  // One that is named wrongly is to be corrected.
  get debianPackage() {
    return process.env.ORVANE_BROWSER ? undefined : 'chromium';
  },
  advice: explainMissingBrowser,
};

export const FFMPEG: Tool = {
  isInstalled: () => succeeds('ffmpeg', '-version'),
  debianPackage: 'ffmpeg',
  advice: () => 'Install ffmpeg, which makes the test media (on Debian: sudo apt-get install ffmpeg).',
};

export const VIRTUAL_DISPLAY: Tool = {
  isInstalled: () => succeeds('sh', '-c', 'command -v Xvfb'),
  debianPackage: 'xvfb',
  advice: () =>
    'There is no display. Install a virtual one to try Orvane without (on Debian: sudo apt-get install xvfb).',
};

export function stop(advice: string): never {
  console.error(advice);
  process.exit(1);
}

/** Ubuntu has Chromium only as a snap, which its package of that name would install. */
function isSnapInDisguise(debianPackage: string): boolean {
  const names = [debianPackage, `${debianPackage}-browser`];
  const { stdout } = spawnSync('apt-cache', ['show', '--no-all-versions', ...names], { encoding: 'utf8' });
  return /\bsnapd?\b/.test(stdout);
}

/** Only as root, or where sudo asks for no password. */
function installOnDebian(packages: string[]): void {
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo', '-n'];
  const aptGet = [...asRoot, 'apt-get'];
  if (process.platform !== 'linux' || !succeeds('env', ...aptGet, '--version')) return;

  const run = (...args: string[]) =>
    spawnSync('env', ['DEBIAN_FRONTEND=noninteractive', ...aptGet, '-qq', ...args], { stdio: 'inherit' });
  run('update');
  const wanted = packages.filter((name) => !isSnapInDisguise(name));
  if (wanted.length === 0) return;

  console.log(`Installing ${wanted.join(' and ')}…`);
  run('install', '-y', '--no-install-recommends', ...wanted);
}

/** Installs the tools that are missing, or ends with one line on what to do. */
export function ensureTools(...tools: Tool[]): void {
  const missing = tools.filter((tool) => !tool.isInstalled());
  const packages = missing.flatMap(({ debianPackage }) => debianPackage ?? []);
  if (packages.length > 0) installOnDebian(packages);

  const stillMissing = missing.find((tool) => !tool.isInstalled());
  if (stillMissing) stop(stillMissing.advice());
}
