import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { CHURCHES, PASSWORD } from '@devcloud/churches';
import { DevCloud } from '@devcloud/DevCloud';
import { bundlePageScript } from '../../scripts/build/bundles';
import type { App } from '../harness/App';
import { headlessSwitches, LAPTOP } from '../harness/displays';
import { expect, test } from '../harness/test';

const { grace, hope } = CHURCHES;
const SEAT = `teams/${grace.teamId}/seats/hall`;
const OTHER_SEAT = `teams/${hope.teamId}/seats/studio`;

/** The program's own cloud client, in the program's page, signed in as someone of Grace Chapel. */
async function startClient(app: App) {
  const cloud = await DevCloud.start();
  const line = await cloud.openLine();
  const page = await app.launch({
    env: {
      ORVANE_BROWSER_SWITCHES: [
        ...headlessSwitches([LAPTOP]),
        `--ignore-certificate-errors-spki-list=${cloud.certificate.fingerprint}`,
      ].join(' '),
      OV_FIREBASE_API_KEY: 'demo',
      OV_FIREBASE_PROJECT_ID: 'demo',
      OV_AUTH_EMULATOR: line.address,
      OV_FIRESTORE_EMULATOR: line.address,
      OV_DATABASE_EMULATOR: line.address,
    },
  });

  const script = join(app.home.path, 'cloudProbe.js');
  await bundlePageScript('e2e/cloud/cloudProbe.ts', script);
  await page.evaluate(`(() => {${readFileSync(script, 'utf8')}\n})()`);

  const { email } = grace.people.operator;
  await page.evaluate((person) => cloudProbe.signIn(person), { email, password: PASSWORD });
  return {
    cloud,
    line,
    page,
    heard: (path: string) => page.evaluate((path) => cloudProbe.heard(path), path),
  };
}

test('a listener hears of a change, outlives an outage and catches up; another church is closed to it', async ({
  app,
}) => {
  const { cloud, line, page, heard } = await startClient(app);
  const { documents } = cloud.state;

  await page.evaluate((paths) => paths.map(cloudProbe.watchDocument), [SEAT, OTHER_SEAT]);
  await expect.poll(() => heard(SEAT)).toMatchObject({ name: 'Main hall', fromCache: false });
  await expect.poll(() => heard(OTHER_SEAT)).toEqual({ refused: 'permission-denied' });

  documents.update(SEAT, { name: 'Great hall' });
  await expect.poll(() => heard(SEAT)).toMatchObject({ name: 'Great hall' });

  line.cut();
  await expect.poll(() => heard(SEAT)).toMatchObject({ name: 'Great hall', fromCache: true });
  expect(await page.evaluate((path) => cloudProbe.readDocument(path), SEAT)).toBe('unavailable');

  documents.update(SEAT, { name: 'Chapel' });
  line.mend();
  await expect.poll(() => heard(SEAT)).toMatchObject({ name: 'Chapel', fromCache: false });
  await cloud.close();
});

test("a church sees its devices, and one's record goes with its connection", async ({ app }) => {
  const { cloud, line, page, heard } = await startClient(app);
  const HALL = `presence/${grace.teamId}/hall`;
  const STUDIO = `presence/${hope.teamId}/studio`;
  const DEVICE = `${HALL}/c1`;
  // The presence service knows a church's members only by their tokens.
  const account = cloud.state.accounts.find(grace.people.operator.uid);
  if (account) account.claims = { teamId: grace.teamId };
  await page.evaluate(() => cloudProbe.refreshIdToken());

  await page.evaluate((paths) => paths.map(cloudProbe.watchPresence), [HALL, STUDIO, '.info/connected']);
  await page.evaluate((path) => cloudProbe.appear(path), DEVICE);
  await expect.poll(() => heard(HALL)).toEqual({ c1: { userId: 'sam', connectedAt: expect.any(Number) } });
  expect(await heard(STUDIO)).toEqual({ refused: 'PERMISSION_DENIED' });

  line.cut();
  await expect.poll(() => heard('.info/connected')).toBe(false);
  await expect.poll(() => cloud.state.presence.get(HALL)).toBeNull();
  line.mend();
  await expect.poll(() => heard('.info/connected')).toBe(true);
  await cloud.close();
});
