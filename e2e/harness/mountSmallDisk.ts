import { execFileSync } from 'node:child_process';
import { mkdirSync } from 'node:fs';

/** Puts a disk of its own under a folder, until the end of its block. Null where this machine does not allow it. */
export function mountSmallDisk(folder: string, mebibytes: number) {
  const sizeOption = (size: number) => `size=${size}m`;
  mkdirSync(folder, { recursive: true });
  try {
    execFileSync('mount', ['-t', 'tmpfs', '-o', sizeOption(mebibytes), 'tmpfs', folder], { stdio: 'ignore' });
  } catch {
    return null;
  }

  return {
    grow(newMebibytes: number): void {
      execFileSync('mount', ['-o', `remount,${sizeOption(newMebibytes)}`, folder]);
    },
    /** Also while the program still has files there. */
    [Symbol.dispose](): void {
      execFileSync('umount', ['--lazy', folder]);
    },
  };
}
