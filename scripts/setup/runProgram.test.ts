/*
 * Checks which host a Mac gets, by giving chooseHost a real temporary data folder and a stubbed
 * platform and environment.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { expect, test, vi } from 'vitest';
import { chooseHost } from './runProgram';

test.each([
  { has: [], opens: 'electron' },
  { has: ['browser-profile'], opens: 'chromium' },
  { has: ['browser-profile'], asked: 'electron', opens: 'electron' },
  { has: ['browser-profile', 'Local Storage'], opens: 'electron' },
])('a Mac whose data folder holds $has opens $opens when asked for $asked', ({ has, asked, opens }) => {
  // A new folder for each case, so none sees the profile of another.
  const dataFolder = tempFolder();
  for (const name of has) mkdirSync(join(dataFolder, name));
  vi.spyOn(process, 'platform', 'get').mockReturnValue('darwin');
  vi.spyOn(console, 'log').mockReturnValue();
  vi.stubEnv('OV_USER_DATA_DIR', dataFolder);
  vi.stubEnv('ORVANE_HOST', asked);
  // The running Node serves as the browser, since its path exists on every computer.
  vi.stubEnv('ORVANE_BROWSER', process.execPath);
  // Electron counts as downloaded.
  vi.stubEnv('ELECTRON_OVERRIDE_DIST_PATH', dataFolder);

  expect(chooseHost().script).toBe(`main-${opens}.js`);
});
