/*
 * Gives the tests of one worker a single shared shell, whose home folder is removed when the
 * worker ends. Windows opened by a test are closed after it, even if the test never names that
 * fixture.
 */
import { test as base } from '@playwright/test';
import { type ProbeShell, startProbeShell } from './probeShell';

export const test = base.extend<{ closeWindows: undefined }, { host: ProbeShell }>({
  host: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads a fixture's needs from this pattern.
    async ({}, use) => {
      const host = await startProbeShell();
      await use(host);
      host.home.remove();
    },
    { scope: 'worker' },
  ],

  closeWindows: [
    async ({ host }, use) => {
      await use(undefined);
      host.closeOpened();
    },
    { auto: true },
  ],
});
