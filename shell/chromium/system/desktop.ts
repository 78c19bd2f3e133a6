import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { access } from 'node:fs/promises';
import { dirname, resolve } from 'node:path';
import { errorMessage } from '@shared/utils/errorName';
import type { ShellDesktop } from '../../system';

const OPENERS: Partial<Record<NodeJS.Platform, string>> = { darwin: 'open', win32: 'explorer.exe' };

async function start(command: string, args: string[]): Promise<void> {
  const child = spawn(command, args, { stdio: 'ignore', detached: true });
  await once(child, 'spawn');
  child.unref();
}

const open = (target: string) => start(OPENERS[process.platform] ?? 'xdg-open', [target]);

async function openPath(path: string): Promise<string> {
  try {
    await access(path);
    await open(resolve(path));
    return '';
  } catch (error) {
    return errorMessage(error);
  }
}

export const desktop: ShellDesktop = {
  openExternal: async (url) => open(new URL(url).href),
  openPath,
  showItemInFolder: (path) => void openPath(dirname(path)),
  supportsNotifications: () => process.platform === 'linux',
  showNotification({ title, body }) {
    start('notify-send', ['--app-name=Orvane', '--', title, body]).catch(() => {});
  },
};
