/*
 * Hands links, folders and notifications to the desktop's own commands, each started as a separate
 * process that does not keep this one running.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { dirname, resolve } from 'node:path';
import type { ShellDesktop } from '../../system';

const OPENERS: Partial<Record<NodeJS.Platform, string>> = { darwin: 'open', win32: 'explorer.exe' };

async function start(command: string, args: string[]): Promise<void> {
  const child = spawn(command, args, { stdio: 'ignore', detached: true });
  // A command that cannot be started emits 'error' instead, which makes `once` reject.
  await once(child, 'spawn');
  child.unref();
}

const open = (target: string) => start(OPENERS[process.platform] ?? 'xdg-open', [target]);

export const desktop: ShellDesktop = {
  // An address that does not parse rejects here, before anything is started.
  openExternal: async (url) => open(new URL(url).href),
  showItemInFolder: (path) => void open(resolve(dirname(path))).catch(() => {}),
  supportsNotifications: () => process.platform === 'linux',
  showNotification({ title, body }) {
    start('notify-send', ['--app-name=Orvane', '--', title, body]).catch(() => {});
  },
};
