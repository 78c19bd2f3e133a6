import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import type { App } from '../../e2e/harness/App';

const run = promisify(execFile);

export async function pageProcessIds({ page }: App): Promise<number[]> {
  const processes = await page.evaluate(() => window.appAPI.system.getAppMetrics());

  return processes.filter(({ type }) => type === 'renderer').map(({ pid }) => pid);
}

/** Resident memory. The largest of the pages is the workspace, whose process its outputs and workers share. */
export async function largestMib(pids: number[]): Promise<number> {
  const { stdout } = await run('ps', ['-o', 'rss=', '-p', pids.join()]);

  return Math.max(...stdout.split('\n').map(Number)) / 1024;
}
