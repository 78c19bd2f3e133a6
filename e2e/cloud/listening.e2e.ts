/*
 * Runs the cloud client inside the program's own page and checks what its listeners report while
 * the devcloud's data changes and the connection goes and returns. Both tests start with
 * `startClient`, whose `heard` asks the page about one path, so the checks poll it until the
 * expected answer is there. Changes from outside go through `callElsewhere`, which posts to the
 * web API under the same operator's name without passing through the program.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { CHURCHES, PASSWORD } from '@devcloud/churches';
import type { DevCloud } from '@devcloud/DevCloud';
import { request } from '@playwright/test';
import { bundlePageScript } from '../../scripts/build/bundles';
import type { App } from '../harness/App';
import { expect, test } from '../harness/test';

const { grace, hope } = CHURCHES;
const { email, uid } = grace.people.operator;

/** The program's own cloud client, in the program's page, signed in as the operator of Grace Chapel. */
async function startClient(app: App) {
  // Where there is no web API the program itself signs nobody in, and so leaves the client alone.
  const page = await app.launch({ env: { KESRIN_API_URL: '' } });
  const script = join(app.home.path, 'cloudProbe.js');
  // The bundle runs inside a function, which keeps its top-level names out of the page's global
  // scope; `cloudProbe` is there for later calls only because the script itself puts it there. The
  // line break before the closing brace keeps a comment at the bundle's end from swallowing it.
  await bundlePageScript('e2e/cloud/cloudProbe.ts', script);
  await page.evaluate(`(() => {${readFileSync(script, 'utf8')}\n})()`);

  await page.evaluate((person) => cloudProbe.signIn(person), { email, password: PASSWORD });
  return { page, heard: (path: string) => page.evaluate((path) => cloudProbe.heard(path), path) };
}

/** What another computer of Grace Chapel asks of the web API. */
async function callElsewhere(cloud: DevCloud, path: string, data: object): Promise<void> {
  const account = cloud.state.accounts.find(uid);
  if (!account) throw new Error('The church has no operator');

  const { address } = await cloud.openLine();
  // This context lives outside the program, so it can still reach the web API between `goOffline`
  // and `comeOnline`.
  const elsewhere = await request.newContext({ ignoreHTTPSErrors: true });
  const headers = { Authorization: `Bearer ${cloud.state.accounts.issue('id', account)}` };
  expect((await elsewhere.post(`${address}${path}`, { headers, data })).status()).toBe(200);
}

test('a listener hears of a change, outlives an outage and catches up; another church is closed to it', async ({
  cloud,
  app,
}) => {
  const SEAT = `teams/${grace.teamId}/seats/hall`;
  const OTHER_SEAT = `teams/${hope.teamId}/seats/studio`;
  const { page, heard } = await startClient(app);

  /** Answers what the seat's document says then. */
  async function claimSeatElsewhere() {
    const claim = {
      teamId: grace.teamId,
      seatId: 'hall',
      deviceName: 'Laptop',
      deviceType: 'desktop',
      force: true,
    };
    await callElsewhere(cloud, '/api/companion/connect', claim);
    return cloud.state.documents.read(SEAT);
  }

  await page.evaluate((paths) => paths.map(cloudProbe.watchDocument), [SEAT, OTHER_SEAT]);
  await expect.poll(() => heard(SEAT)).toMatchObject({ name: 'Main hall', fromCache: false });
  await expect.poll(() => heard(OTHER_SEAT)).toEqual({ refused: 'permission-denied' });

  const claimed = await claimSeatElsewhere();
  await expect.poll(() => heard(SEAT)).toEqual({ ...claimed, fromCache: false });

  await app.goOffline();
  await expect.poll(() => heard(SEAT)).toEqual({ ...claimed, fromCache: true });
  // A listener goes on with the cached document while offline, but a single read fails instead of
  // answering from the cache.
  expect(await page.evaluate((path) => cloudProbe.readDocument(path), SEAT)).toBe('unavailable');

  const claimedAgain = await claimSeatElsewhere();
  // If both claims left the same document, the last check would prove only that the line is back,
  // not that the missed change was caught up.
  expect(claimedAgain).not.toEqual(claimed);
  await app.comeOnline();
  await expect.poll(() => heard(SEAT)).toEqual({ ...claimedAgain, fromCache: false });
});

test("a church sees its devices, and one's record goes with its connection", async ({ cloud, app }) => {
  const HALL = `presence/${grace.teamId}/hall`;
  const STUDIO = `presence/${hope.teamId}/studio`;
  const { page, heard } = await startClient(app);
  // The presence service knows a church's members only by their tokens.
  await callElsewhere(cloud, '/api/teams/sync-claims', {});
  // Claims are written into a token when it is issued, so the token from the sign-in lacks them.
  // The refresh has to come after the call above and before the listeners start.
  await page.evaluate(() => cloudProbe.refreshIdToken());

  await page.evaluate((paths) => paths.map(cloudProbe.watchPresence), [HALL, STUDIO, '.info/connected']);
  await page.evaluate((path) => cloudProbe.appear(path), `${HALL}/c1`);
  await expect.poll(() => heard(HALL)).toEqual({ c1: { userId: uid, connectedAt: expect.any(Number) } });
  expect(await heard(STUDIO)).toEqual({ refused: 'PERMISSION_DENIED' });

  await app.goOffline();
  await expect.poll(() => heard('.info/connected')).toBe(false);
  // The client is cut off and can't remove its record itself, so the removal has to happen on the
  // service's side.
  await expect.poll(() => cloud.state.presence.get(HALL)).toBeNull();
  await app.comeOnline();
  await expect.poll(() => heard('.info/connected')).toBe(true);
});
