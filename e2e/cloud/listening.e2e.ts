import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { CHURCHES, PASSWORD } from '@devcloud/churches';
import type { Page } from '@playwright/test';
import { bundlePageScript } from '../../scripts/build/bundles';
import type { App } from '../harness/App';
import { expect, test } from '../harness/test';

const { grace, hope } = CHURCHES;
const { email, uid } = grace.people.operator;

/** The program's own cloud client, in the program's page, signed in as the operator of Grace Chapel. */
async function openClient(app: App, page: Page) {
  const script = join(app.home.path, 'cloudProbe.js');
  await bundlePageScript('e2e/cloud/cloudProbe.ts', script);
  await page.evaluate(`(() => {${readFileSync(script, 'utf8')}\n})()`);

  await page.evaluate((person) => cloudProbe.signIn(person), { email, password: PASSWORD });
  return { heard: (path: string) => page.evaluate((path) => cloudProbe.heard(path), path) };
}

test('a listener hears of a change, outlives an outage and catches up; another church is closed to it', async ({
  cloud,
  app,
  page,
}) => {
  const SEAT = `teams/${grace.teamId}/seats/hall`;
  const OTHER_SEAT = `teams/${hope.teamId}/seats/studio`;
  const { documents } = cloud.state;
  const { heard } = await openClient(app, page);

  await page.evaluate((paths) => paths.map(cloudProbe.watchDocument), [SEAT, OTHER_SEAT]);
  await expect.poll(() => heard(SEAT)).toMatchObject({ name: 'Main hall', fromCache: false });
  await expect.poll(() => heard(OTHER_SEAT)).toEqual({ refused: 'permission-denied' });

  documents.update(SEAT, { name: 'Great hall' });
  await expect.poll(() => heard(SEAT)).toMatchObject({ name: 'Great hall' });

  await app.goOffline();
  await expect.poll(() => heard(SEAT)).toMatchObject({ name: 'Great hall', fromCache: true });
  expect(await page.evaluate((path) => cloudProbe.readDocument(path), SEAT)).toBe('unavailable');

  documents.update(SEAT, { name: 'Chapel' });
  await app.comeOnline();
  await expect.poll(() => heard(SEAT)).toMatchObject({ name: 'Chapel', fromCache: false });
});

test("a church sees its devices, and one's record goes with its connection", async ({ cloud, app, page }) => {
  const HALL = `presence/${grace.teamId}/hall`;
  const STUDIO = `presence/${hope.teamId}/studio`;
  const { heard } = await openClient(app, page);
  // The presence service knows a church's members only by their tokens.
  const account = cloud.state.accounts.find(uid);
  if (account) account.claims = { teamId: grace.teamId };
  await page.evaluate(() => cloudProbe.refreshIdToken());

  await page.evaluate((paths) => paths.map(cloudProbe.watchPresence), [HALL, STUDIO, '.info/connected']);
  await page.evaluate((path) => cloudProbe.appear(path), `${HALL}/c1`);
  await expect.poll(() => heard(HALL)).toEqual({ c1: { userId: uid, connectedAt: expect.any(Number) } });
  expect(await heard(STUDIO)).toEqual({ refused: 'PERMISSION_DENIED' });

  await app.goOffline();
  await expect.poll(() => heard('.info/connected')).toBe(false);
  await expect.poll(() => cloud.state.presence.get(HALL)).toBeNull();
  await app.comeOnline();
  await expect.poll(() => heard('.info/connected')).toBe(true);
});
