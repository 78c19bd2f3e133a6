/*
 * Starts a real Chromium shell on a temporary home folder and connects a test driver to the same
 * browser. Setup runs in a fixed order: write the page, create the shell, bundle its scripts, set
 * the data folder, wait until it is ready, and connect through the debugging address found in that
 * folder. After that, open gives a test both views of a new window, and closeOpened clears up
 * between tests.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import type { PageHost } from '@shared/shell/pageHost';
import { createChromiumShell } from '@shell/chromium/createChromiumShell';
import type { Shell } from '@shell/shell';
import type { ShellWindow, WindowOptions } from '@shell/windows';
import { bundlePageScript } from '../../scripts/build/bundles';
import { Desktop, debuggingAddress } from '../harness/Desktop';
import { headlessSwitches, LAPTOP, STAGE_MONITOR } from '../harness/displays';
import { TestHome } from '../harness/TestHome';
import { waitFor } from '../harness/waitFor';

declare global {
  /** What the bridge script of a probe page publishes. */
  const probe: PageHost & { toLoadableUrl(url: string): string };
}

export interface ProbeShell {
  shell: Shell;
  desktop: Desktop;
  home: TestHome;
  pagePath: string;
  /** A bridged window on an empty page: as the main process holds it, and as a test drives it. */
  open(options?: WindowOptions): Promise<{ window: ShellWindow; page: Page }>;
  closeOpened(): void;
}

/** The Chromium host inside this process, with no program on it. It ends with the process. */
export async function startProbeShell(): Promise<ProbeShell> {
  const home = new TestHome();
  // The space and the percent sign both need escaping in a URL, so every page load also tests that
  // paths are converted properly.
  const appPath = join(home.path, 'program 100%');
  const pagePath = join(appPath, 'renderer-dist', 'probe.html');
  mkdirSync(join(appPath, 'renderer-dist'), { recursive: true });
  writeFileSync(
    pagePath,
    '<!doctype html><body style="margin:0;height:100vh;background:red"><input type="file">',
  );

  const shell = createChromiumShell({
    appPath,
    version: '0.0.0',
    switches: headlessSwitches([LAPTOP, STAGE_MONITOR]),
    hangDelayMs: 2000,
  });
  await bundlePageScript('e2e/shell/probeBridge.ts', shell.app.getBridgeScriptPath());
  await bundlePageScript('shell/chromium/dialogs/page/dialogPage.ts', join(appPath, 'dialog-chromium.js'));

  shell.app.setUserDataPath(home.dataFolder);
  await shell.app.whenReady();
  // Stays open between tests, since closeOpened passes over it. It is created without the bridge
  // script.
  const lastingWindow = shell.windows.create({});
  await lastingWindow.loadFile(pagePath);
  const desktop = await Desktop.connect(
    await waitFor('the browser', () => debuggingAddress(home.dataFolder)),
  );

  async function open(options?: WindowOptions) {
    // The options are spread last, so webPreferences from a caller replace the whole default
    // object, bridge script included.
    const window = shell.windows.create({
      webPreferences: { preload: shell.app.getBridgeScriptPath() },
      ...options,
    });
    // The id in the query ties the driver's page to this very window. The dot closes the number,
    // so that '?window=1.' does not also match window 12.
    await window.loadFile(pagePath, { query: { window: `${window.id}.` } });
    return { window, page: await desktop.window(`?window=${window.id}.`) };
  }

  function closeOpened(): void {
    for (const window of shell.windows.getAll()) {
      if (window !== lastingWindow) window.destroy();
    }
  }

  return { closeOpened, shell, desktop, home, pagePath, open };
}
