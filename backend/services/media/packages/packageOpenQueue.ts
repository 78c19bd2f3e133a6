import { isAbsolute } from 'node:path';
import { isPackagePath } from '@shared/media/extensions';

const MAX_PENDING = 32;

/** A relative path is a switch's value, or depends on the working folder. */
function isPackageArgument(path: string): boolean {
  return (isAbsolute(path) || /^[a-z]:[\\/]/i.test(path)) && isPackagePath(path);
}

export function packagePathsFromArgv(argv: readonly string[]): string[] {
  return argv.filter(isPackageArgument);
}

/** Holds the packages that the operating system hands over until a page listens for them. */
export class PackageOpenQueue {
  private held: string[] = [];
  private isArmed = false;
  private sender: (path: string) => boolean = () => false;

  /** The sender answers whether the path reached a page. */
  setSender(sender: (path: string) => boolean): void {
    this.sender = sender;
  }

  enqueue(paths: readonly string[]): void {
    for (const path of packagePathsFromArgv(paths)) {
      const delivered = this.isArmed && this.sender(path);
      if (!delivered && !this.held.includes(path)) this.held = [...this.held, path].slice(-MAX_PENDING);
    }
  }

  /** Gives the backlog, and delivers every later path at once. */
  consume(): string[] {
    this.isArmed = true;
    return this.held.splice(0);
  }

  /** The page that consumed is gone, and a push to its window would succeed with nobody listening. */
  disarm(): void {
    this.isArmed = false;
  }
}

export const packageOpenQueue = new PackageOpenQueue();
