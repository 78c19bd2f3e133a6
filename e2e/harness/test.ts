import { join } from 'node:path';
import { test as base, expect, type TestInfo } from '@playwright/test';
import { App } from './App';
import { LAPTOP, type TestDisplay } from './displays';
import { TestMedia } from './testMedia';

export { expect };

interface Fixtures {
  /** `test.use({ setup: { displays: [LAPTOP, PROJECTOR] } })` */
  setup: { displays: TestDisplay[] };
  /** The program, not yet launched unless the journey also asks for `page`. */
  app: App;
  media: TestMedia;
}

const LOG_LINES_SHOWN = 60;

async function keepEvidence(app: App, testInfo: TestInfo): Promise<void> {
  console.log(app.log.slice(-LOG_LINES_SHOWN).join('\n'));

  const path = testInfo.outputPath('workspace.png');
  try {
    await app.page.screenshot({ path, timeout: 5000 });
    await testInfo.attach('workspace', { path });
  } catch {
    // The journey may have failed because there is no workspace.
  }
}

export const test = base.extend<Fixtures>({
  setup: [{ displays: [LAPTOP] }, { option: true }],

  app: async ({ setup }, use, testInfo) => {
    const app = new App(setup.displays);
    await use(app);

    const problems = app.problems.unexpected();
    if (problems.length > 0 || testInfo.status !== testInfo.expectedStatus) await keepEvidence(app, testInfo);
    await app.dispose();
    expect(problems, 'Problems that the journey did not expect').toEqual([]);
  },

  page: async ({ app }, use) => use(await app.launch()),
  media: async ({ app }, use) => use(new TestMedia(join(app.home.path, 'Documents'))),
});
