/*
 * Checks which data folder a launch ends up with when `OV_USER_DATA_DIR` is set, for an installed
 * and an uninstalled run, and that a run stops when its given folder is not taken up.
 */
import { realpathSync } from 'node:fs';
import { join } from 'node:path';
import { createFakeShell } from '@shell/testing/fakeShell';
import { expect, it, vi } from 'vitest';
import { tempFolder } from '../testing/tempFolder';
import { getAppPaths } from '../utils/appPaths';
import { settleDataFolder } from './settleDataFolder';

/** Of a church that keeps its data under `appData`. */
function createApp(isInstalled: boolean) {
  // Real paths, because `settleDataFolder` stores the canonical spelling and the comparisons are
  // exact.
  const paths = { appData: realpathSync(tempFolder()), userData: '' };
  const app = Object.assign(createFakeShell().app, { isInstalled });
  // Both mocks share `paths`, so a folder that is set can be read back.
  app.getPath.mockImplementation((name: keyof typeof paths) => paths[name]);
  app.setUserDataPath.mockImplementation((path: string) => {
    paths.userData = path;
  });
  return { app, churchData: join(paths.appData, 'Orvane') };
}

it('keeps a run from the project’s folder to the data folder that it was given', () => {
  const given = realpathSync(tempFolder());
  vi.stubEnv('OV_USER_DATA_DIR', given);

  // An installed program ignores the variable and uses its usual folder.
  const installed = createApp(true);
  expect(settleDataFolder(installed.app)).toBe(true);
  expect(getAppPaths().userData).toBe(installed.churchData);

  const { app } = createApp(false);
  expect(settleDataFolder(app)).toBe(true);
  expect(getAppPaths().userData).toBe(given);
});

it('stops rather than open the church’s data in place of the folder that it was given', () => {
  vi.stubEnv('OV_USER_DATA_DIR', tempFolder());
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { app, churchData } = createApp(false);
  app.setUserDataPath(churchData);
  // The setter now does nothing, so the app keeps reporting the church's folder and the check must
  // notice the difference.
  app.setUserDataPath.mockImplementation(() => {});

  expect(settleDataFolder(app)).toBe(false);
  expect(report).toHaveBeenCalledWith(expect.stringContaining('stops rather than open another'));
});
