import { join } from 'node:path';
import { DevCloud } from '@devcloud/DevCloud';
import { test as base, expect, type TestInfo } from '@playwright/test';
import { App } from './App';
import { LAPTOP, type TestDisplay } from './displays';
import { TestMedia } from './testMedia';

export { expect };

interface Fixtures {
  /** `test.use({ setup: { displays: [LAPTOP, PROJECTOR] } })` */
  setup: { displays: TestDisplay[]; guides?: boolean };
  /** The program, not yet launched unless the journey also asks for `page`. */
  app: App;
  /** The cloud that `app` and every further computer use. Ask for it before `page`. */
  cloud: DevCloud;
  /** Makes one more computer in that cloud, not yet launched, with a home of its own. */
  addComputer(displays?: TestDisplay[]): Promise<App>;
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

/** Ends a computer's program, and answers what went wrong on it that the journey did not expect. */
async function endComputer(app: App, testInfo: TestInfo): Promise<string[]> {
  const problems = app.problems.unexpected();
  if (problems.length > 0 || testInfo.status !== testInfo.expectedStatus) await keepEvidence(app, testInfo);
  await app.dispose();
  return problems;
}

function expectNone(problems: unknown[]): void {
  expect(problems, 'Problems that the journey did not expect').toEqual([]);
}

export const test = base.extend<Fixtures>({
  setup: [{ displays: [LAPTOP] }, { option: true }],

  app: async ({ setup }, use, testInfo) => {
    const app = new App(setup.displays, setup);
    await use(app);
    expectNone(await endComputer(app, testInfo));
  },

  cloud: async ({ app }, use) => {
    const cloud = await DevCloud.start();
    await app.joinCloud(cloud);
    await use(cloud);

    await cloud.close();
    expectNone(cloud.errors);
  },

  addComputer: async ({ cloud }, use, testInfo) => {
    const computers: App[] = [];
    await use(async (displays) => {
      const computer = new App(displays);
      computers.push(computer);
      await computer.joinCloud(cloud);
      return computer;
    });

    expectNone((await Promise.all(computers.map((computer) => endComputer(computer, testInfo)))).flat());
  },

  page: async ({ app }, use) => use(await app.launch()),
  media: async ({ app }, use) => use(new TestMedia(join(app.home.path, 'Documents'))),
});
