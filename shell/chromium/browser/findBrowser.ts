import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const COMMANDS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge'];
const MAC_APPS = ['Chromium', 'Google Chrome', 'Microsoft Edge'];
const WINDOWS_PROGRAMS = ['Google/Chrome/Application/chrome.exe', 'Microsoft/Edge/Application/msedge.exe'];

function candidates(env: NodeJS.ProcessEnv): string[] {
  if (env.ORVANE_BROWSER) return [env.ORVANE_BROWSER];

  if (process.platform === 'darwin') {
    return MAC_APPS.map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`);
  }

  if (process.platform === 'win32') {
    const roots = [env.ProgramFiles, env['ProgramFiles(x86)'], env.LOCALAPPDATA];
    return WINDOWS_PROGRAMS.flatMap((program) =>
      roots.flatMap((root) => (root ? [join(root, program)] : [])),
    );
  }

  const folders = env.PATH?.split(delimiter) ?? [];
  return COMMANDS.flatMap((command) => folders.map((folder) => join(folder, command)));
}

/** The executable named by `ORVANE_BROWSER`, or else an installed Chromium, Chrome or Edge. */
export function findBrowser(): string | undefined {
  return candidates(process.env).find((path) => existsSync(path));
}
