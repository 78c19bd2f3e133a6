// The least that the same host can do: a main process that shows one empty page.
import { join } from 'node:path';
import { createChromiumShell } from '@shell/chromium/createChromiumShell';
import { headlessSwitches, LAPTOP } from '../../e2e/harness/displays';

const appPath = import.meta.dirname;
const shell = createChromiumShell({ appPath, version: '0.0.0', switches: headlessSwitches([LAPTOP]) });

await shell.app.whenReady();
const window = shell.windows.create({ width: 1600, height: 900 });
await window.loadFile(join(appPath, 'renderer-dist', 'blank.html'));

console.log('Blank window shown');
process.on('SIGTERM', () => shell.app.quit());
