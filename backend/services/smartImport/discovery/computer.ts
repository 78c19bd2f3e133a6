import { execFile } from 'node:child_process';
import { homedir } from 'node:os';
import { posix, win32 } from 'node:path';
import { promisify } from 'node:util';

const PROBE_TIMEOUT_MS = 3000;
const MAX_OUTPUT_BYTES = 4 * 1024 ** 2;

/** What discovery needs to know of the computer it runs on. */
export interface Computer {
  platform: NodeJS.Platform;
  home: string;
  env: Record<string, string | undefined>;
  /** A command's output. Rejects when it fails. */
  run(command: string, args: string[]): Promise<string>;
}

export function thisComputer(): Computer {
  return {
    platform: process.platform,
    home: homedir(),
    env: process.env,
    async run(command, args) {
      const { stdout } = await promisify(execFile)(command, args, {
        timeout: PROBE_TIMEOUT_MS,
        maxBuffer: MAX_OUTPUT_BYTES,
        windowsHide: true,
      });
      return stdout;
    },
  };
}

export function pathsOf({ platform }: Computer) {
  return platform === 'win32' ? win32 : posix;
}

/** A path as the computer spells it, from one written with either separator and with "~" for the home folder. */
export function expandPath(computer: Computer, path: string): string {
  const { join, normalize } = pathsOf(computer);
  return path.startsWith('~') ? join(computer.home, path.slice(1)) : normalize(path);
}

/** The list that applies to the computer's system, with its paths expanded. */
export function forPlatform(
  computer: Computer,
  lists: { mac?: string[]; windows?: string[]; other?: string[] },
): string[] {
  const system = computer.platform === 'darwin' ? 'mac' : computer.platform === 'win32' ? 'windows' : 'other';
  return (lists[system] ?? []).map((path) => expandPath(computer, path));
}
