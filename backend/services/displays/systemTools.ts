import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

const PROBE_TIMEOUT_MS = 10_000;

/** The operating system, as the display probes see it. */
export interface SystemTools {
  platform: NodeJS.Platform;
  /** Answers what the command printed. Rejects when it fails, takes too long or prints more than `maxBytes`. */
  run(command: string, args: string[], maxBytes?: number): Promise<string>;
}

export const systemTools: SystemTools = {
  platform: process.platform,

  async run(command, args, maxBytes = 1024 * 1024) {
    const limits = { timeout: PROBE_TIMEOUT_MS, maxBuffer: maxBytes };
    const { stdout } = await promisify(execFile)(command, args, { ...limits, windowsHide: true });
    return stdout;
  },
};
