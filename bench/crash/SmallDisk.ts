import { execFileSync, spawnSync } from 'node:child_process';
import { rmSync, statfsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const BALLAST = 'ballast';
const TOP_UP_MS = 50;

/** A disk of its own under a folder, which can be filled and write-protected for real. */
export class SmallDisk {
  /** Null where that is not allowed: it takes Linux and the right to mount. */
  static mount(folder: string): SmallDisk | null {
    const { status } = spawnSync('mount', ['-t', 'tmpfs', '-o', 'size=128m', 'tmpfs', folder]);
    return status === 0 ? new SmallDisk(folder) : null;
  }

  private topUp?: NodeJS.Timeout;

  private constructor(private readonly folder: string) {}

  /** Keeps it full: the browser gives room back whenever it tidies its own files. */
  fill(): void {
    this.takeFreeRoom();
    this.topUp = setInterval(() => this.takeFreeRoom(), TOP_UP_MS).unref();
  }

  private takeFreeRoom(): void {
    const { bavail, bsize } = statfsSync(this.folder);
    try {
      writeFileSync(join(this.folder, BALLAST), Buffer.alloc((bavail + 1) * bsize), { flag: 'a' });
    } catch {
      // Running out of room is the aim.
    }
  }

  free(): void {
    clearInterval(this.topUp);
    rmSync(join(this.folder, BALLAST));
  }

  /** False while a file on it is still open for writing. */
  remount(mode: 'ro' | 'rw'): boolean {
    return spawnSync('mount', ['-o', `remount,${mode}`, this.folder]).status === 0;
  }

  unmount(): void {
    clearInterval(this.topUp);
    execFileSync('umount', ['--lazy', this.folder]);
  }
}
