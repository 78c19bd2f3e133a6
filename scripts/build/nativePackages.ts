import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { MANIFEST } from './project';

/** These come with a binary in a package of its own for each processor, of which an installation holds only its machine's. */
const NAMES = ['sharp', '@napi-rs/keyring'];

/** Fetches what a program for each of these processors needs, into a folder that is named for it. */
export function fetchNativePackages(folder: string, processors: readonly string[]): void {
  const packages = NAMES.map((name) => `${name}@${MANIFEST.dependencies[name]}`);

  for (const processor of processors) {
    const options = [`--prefix=${join(folder, processor)}`, `--os=${process.platform}`, `--cpu=${processor}`];
    execFileSync(
      'npm',
      [
        'install',
        '--no-save',
        '--no-package-lock',
        '--ignore-scripts',
        '--no-audit',
        '--no-fund',
        ...options,
        ...packages,
      ],
      // On Windows, npm is a script of the command interpreter.
      { stdio: 'inherit', shell: process.platform === 'win32' },
    );
  }
}
