/*
 * Lets the boot tests look at the session lock and at the captured log.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { App } from '../harness/App';
import { expect } from '../harness/test';

export const VERBOSE = { env: { LOG_LEVEL: 'info', LOG_FILE_LEVEL: 'info' } };

export const hasSessionLock = (app: App) => existsSync(join(app.dataFolder, 'session.lock'));

export const linesWith = (app: App, text: string) => app.log.filter((line) => line.includes(text));

export async function logged(app: App, text: string): Promise<void> {
  // Polls, since a line may arrive late; one logged before the call also satisfies it.
  await expect.poll(() => linesWith(app, text), { message: `a log line with ${text}` }).not.toEqual([]);
}
