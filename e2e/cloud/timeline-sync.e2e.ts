import { createHash } from 'node:crypto';
import { CHURCHES } from '@devcloud/churches';
import type { DevCloud } from '@devcloud/DevCloud';
import type { Page } from '@playwright/test';
import type { App } from '../harness/App';
import { LAPTOP, PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';
import { chooseOnCard, notice, openTab, pressOnCard, songOf, storeInLibrary } from '../support/browser';
import { button } from '../support/button';
import { openOutputs, shownLayer } from '../support/live';
import { skipSampleService } from '../support/liveService';
import { expectLive, expectService, slideCard } from '../support/timeline';
import { addVerse, savedItemCount, serviceTitles } from '../support/workspace';
import { addBible } from './addBible';

/** Sync waits for ten quiet seconds after an edit. */
const SOON = { timeout: 30_000 };

const currentService = (cloud: DevCloud) => cloud.services.sync.seatOf(CHURCHES.grace.teamId, 'hall').current;

/**
 * The body is text that includes the verse references. Before the first push there is no service,
 * and the empty string keeps the comparison valid until one arrives.
 */
const expectInCloud = (cloud: DevCloud, reference: string) =>
  expect.poll(() => currentService(cloud)?.body ?? '', SOON).toContain(reference);

/**
 * Requests that a fault turns away count as well, so a rise shows an attempt and not a success.
 */
const asked = (cloud: DevCloud, route: RegExp) =>
  cloud.requests.filter(({ method, path }) => route.test(`${method} ${path}`)).length;

/**
 * The slash at the end limits this to fetching one particular service. A push is a POST to the
 * collection, whose path ends in `/timelines`.
 */
const PULL = /^GET .*\/timelines\//;

const pushes = (cloud: DevCloud) => asked(cloud, /^POST .*\/timelines$/);

/**
 * The button's accessible name carries the state, as in "Cloud, signed out". Matching the
 * beginning finds it in all of them.
 */
const cloudButton = (page: Page) => page.getByRole('button', { name: /^Cloud, / });

/** On an empty service. */
function openSignedIn(app: App, cloud: DevCloud): Promise<Page> {
  skipSampleService(app);
  return signInQuickly(app, cloud);
}

async function expectSyncStatus(page: Page, summary: string): Promise<void> {
  await cloudButton(page).click();
  await expect(page.getByRole('dialog', { name: 'Cloud sync status' })).toContainText(summary, SOON);
  // Closed again so that the next call's click opens the dialog and doesn't meet it open.
  await page.keyboard.press('Escape');
}

/** As somebody does who manages the church's services in a browser. */
function emptyFromWebsite(cloud: DevCloud): void {
  const seat = cloud.services.sync.seatOf(CHURCHES.grace.teamId, 'hall');
  const body = '{"groups":{},"schemaVersion":1,"slides":{},"timelineOrder":[]}';

  // This goes straight to the seat, past any running app, which therefore has to discover the
  // change itself. It builds on the current revision, so it counts as a successor and not as a
  // conflict. On a seat without a service it would start from null and revision 0.
  seat.push({
    teamId: CHURCHES.grace.teamId,
    connectionId: '',
    timelineId: seat.current?.timelineId ?? null,
    baseRevision: seat.current?.revision ?? 0,
    pushId: 'website',
    contentHash: createHash('sha256').update(body).digest('hex'),
    serviceDate: '2026-09-06',
    title: 'September 6, 2026',
    itemCount: 0,
    slideCount: 0,
    hasOmittedScripture: false,
    makeCurrent: true,
    body,
  });
}

test('an edited service goes up once, and a relaunch sends and takes nothing', async ({ cloud, app }) => {
  const page = await openSignedIn(app, cloud);
  await addVerse(page, 'John 3:16');
  await expectInCloud(cloud, 'John 3:16');
  await expectSyncStatus(page, 'Up to date');
  const before = [pushes(cloud), asked(cloud, PULL)];

  const again = await app.relaunch();
  await expectSyncStatus(again, 'Up to date');
  // Twelve seconds outlast the ten quiet ones, so a push that the relaunch had scheduled would
  // have been counted.
  await again.waitForTimeout(12_000);
  expect([pushes(cloud), asked(cloud, PULL)]).toEqual(before);
  await expectService(again, 'John 3:16');
});

test('the last edit before a quit is in the cloud when the seat is free, or the operator is told', async ({
  cloud,
  app,
}) => {
  const holder = () => cloud.services.seats.holderOf(`teams/${CHURCHES.grace.teamId}/seats/hall`);
  const page = await openSignedIn(app, cloud);
  await addVerse(page, 'John 3:16');
  // The quit follows the edit at once, well within the quiet spell, so the quit itself must send
  // the service. It must also give up the seat, as the check of the holder shows.
  await app.quit();
  expect(currentService(cloud)?.body).toContain('John 3:16');
  expect(holder()).toBeUndefined();

  const again = await app.launch();
  // Waiting until the app is in sync leaves the coming edit as the one thing unsent when the
  // window closes.
  await expect
    .poll(() => again.evaluate(() => window.timelineSyncAPI.getTimelineStatus()), SOON)
    .toMatchObject({ enabled: true, state: 'synced' });
  cloud.faults.add('POST /api/sync/{seatId}/timelines', { instead: { status: 503 } });
  await addVerse(again, 'Romans 8:28');
  await app.desktop.close(again);
  const question = await app.desktop.dialog();
  await expect(question.getByText("Your last changes aren't in the cloud yet.")).toBeVisible();
  await app.screenshot('cloud-quit-unsent', question);
  // While the question is open the seat is still held, so no other computer can take it before the
  // last edit is sent.
  expect(holder()).toBeDefined();

  cloud.faults.clear();
  await app.desktop.answer('Try again');
  await app.ended();
  expect(currentService(cloud)?.body).toContain('Romans 8:28');
  expect(holder()).toBeUndefined();
});

test('a second computer takes over the service, but never during a show, and can have its own back', async ({
  cloud,
  app,
  addComputer,
}) => {
  // The sample service has every kind of slide, none of which may come out differently on another computer.
  await addVerse(await signInQuickly(app, cloud), 'John 3:16');
  await expectInCloud(cloud, 'John 3:16');
  await app.quit();

  const second = await addComputer([LAPTOP, PROJECTOR]);
  const page = await signInQuickly(second, cloud);
  await expect.poll(() => serviceTitles(page)).toContain('John 3:16');
  await expect(page.getByText("Loaded this computer's latest service from the cloud")).toBeVisible();
  // Loading a service must not count as an edit. Otherwise the second computer would send back
  // what it had just received.
  const count = pushes(cloud);
  await page.waitForTimeout(12_000);
  await expectSyncStatus(page, 'Up to date');
  expect(pushes(cloud)).toBe(count);

  // The takeover is one undoable step. Undoing it restores this computer's own service, which then
  // goes up in place of the other.
  await page.keyboard.press('ControlOrMeta+z');
  await expect.poll(() => serviceTitles(page)).not.toContain('John 3:16');
  await expect.poll(() => currentService(cloud)?.body, SOON).not.toContain('John 3:16');

  const [projector] = await openOutputs(second, ['MAIN']);
  await slideCard(page, /Matthew 11:28/).click();
  await expectLive(page, /Matthew 11:28/);
  emptyFromWebsite(cloud);
  // Makes the app look at the cloud now, without waiting for its own schedule.
  await page.evaluate(() => window.librarySyncAPI.restartSync());
  // The first pull was the takeover above and this is the second. The count proves that the new
  // service has been fetched, so the live slide stays because the app holds the service back.
  await expect.poll(() => asked(cloud, PULL)).toBe(2);
  // An edit made after the arrival is what "Open it now" will replace, and what "Bring them back"
  // has to return.
  await addVerse(page, 'Romans 8:28');
  await expectLive(page, /Matthew 11:28/);

  await expect(notice(page, "This computer's latest service has arrived")).toBeVisible();
  await second.screenshot('cloud-service-arrived');
  await button(page, 'Open it now').click();
  await expectService(page, '');
  // The service is empty now, yet the audience still sees the slide: opening a service doesn't end
  // what is being shown.
  await expect(shownLayer(projector)).toContainText('Come unto me');
  await expect(page.getByText('It took the place of changes that were made here.')).toBeVisible();
  await second.screenshot('cloud-service-replaced-edits');
  await button(page, 'Bring them back').click();
  await expect.poll(() => serviceTitles(page)).toContain('Romans 8:28');
});

test('a song and slides that were added at another computer take the corrections that are made here', async ({
  cloud,
  app,
  addComputer,
}) => {
  const song = songOf('Grace', 'Amazing grace');
  const slides = ['Good morning', 'Coffee after the service'].map((text) => ({ id: text, text }));
  skipSampleService(app);
  // The library is filled before the sign-in, so these items have to reach the cloud as local ones
  // that it doesn't know yet.
  await storeInLibrary(await app.launch(), [song], [{ id: 'deck', title: 'Welcome', slides }]);
  const office = await signInQuickly(app, cloud);
  await openTab(office, 'Songs');
  await pressOnCard(office, 'Grace', 'Add');
  await openTab(office, 'Slides');
  await pressOnCard(office, 'Welcome', 'Add');
  await expectInCloud(cloud, 'Welcome');
  const library = cloud.services.sync.libraryOf(CHURCHES.grace.teamId);
  // Service and library travel separately. Both must be up before the quit, or the second computer
  // could get the service without its library items.
  await expect.poll(() => library.list().map(({ title }) => title), SOON).toContain('Welcome');
  await app.quit();

  // This computer had the song before it met the other one.
  const second = await addComputer();
  skipSampleService(second);
  // The same song under another id. A rename here must still reach the service item that was made
  // from the first computer's copy.
  await storeInLibrary(await second.launch(), [{ ...song, id: 'own' }]);
  const booth = await signInQuickly(second, cloud);
  await expect.poll(() => serviceTitles(booth)).toEqual(['Grace', 'Welcome']);

  for (const [tab, title] of [
    ['Songs', 'Grace'],
    ['Slides', 'Welcome'],
  ] as const) {
    await openTab(booth, tab);
    await chooseOnCard(booth, title, 'Rename');
    // Typing replaces the old name, so the full new title is entered and not just the added word.
    await booth.keyboard.type(`${title} today`);
    await booth.keyboard.press('Enter');
  }
  await expect.poll(() => serviceTitles(booth)).toEqual(['Grace today', 'Welcome today']);
});

test('a licensed verse travels without its words, and is fetched again there', async ({
  cloud,
  app,
  addComputer,
}) => {
  const words = 'For God was moved by love';
  const second = await addComputer();
  // Both computers can fetch the translation themselves. The second one needs this because the
  // words don't come with the service.
  for (const computer of [app, second]) addBible(computer, 'TST', words);

  const page = await openSignedIn(app, cloud);
  const tab = await openTab(page, 'Bible');
  await tab.getByRole('combobox', { name: 'Translation' }).click();
  await page.getByRole('option', { name: /^TST/ }).click();
  await addVerse(page, 'John 3:16');
  await expectInCloud(cloud, 'John 3:16');
  // The reference is known to be in the body by now, so the missing words mean that they were left
  // out and not that the push is still to come.
  expect(currentService(cloud)?.body).not.toContain('moved by love');
  await app.quit();

  const there = await openSignedIn(second, cloud);
  await expect
    .poll(() =>
      there.evaluate(() => [...__unifiedStore().timeline.slides.values()].map(({ content }) => content)),
    )
    .toEqual([words]);
});

test('a service that the cloud could not take goes up once it can, also after a kill', async ({
  cloud,
  app,
}) => {
  const page = await openSignedIn(app, cloud);
  await addVerse(page, 'John 3:16');
  await expectInCloud(cloud, 'John 3:16');

  const count = pushes(cloud);
  cloud.faults.add('POST /api/sync/{seatId}/timelines', { instead: { status: 500 } });
  await addVerse(page, 'Romans 8:28');
  // At least one attempt must have been refused before the kill, so that the app has met the
  // failure and not merely postponed the push.
  await expect.poll(() => pushes(cloud), SOON).toBeGreaterThan(count);
  await expect(cloudButton(page)).toHaveAccessibleName(
    /not up to date: This service isn't in the cloud yet/,
    SOON,
  );
  // A kill skips the send that a quit would make. The unsent state has to be found again from what
  // was saved.
  await app.kill();

  cloud.faults.clear();
  const again = await app.launch();
  await expectInCloud(cloud, 'Romans 8:28');
  // John 3:16 made revision 1 and Romans 8:28 made revision 2. The refused attempts added none.
  expect(currentService(cloud)?.revision).toBe(2);
  await expectSyncStatus(again, 'Up to date');
});

test('a service prepared without a network goes up, and is not replaced by the older copy', async ({
  cloud,
  app,
}) => {
  await addVerse(await openSignedIn(app, cloud), 'John 3:16');
  await expectInCloud(cloud, 'John 3:16');
  await app.quit();

  await app.goOffline();
  const page = await app.launch();
  // The new pages have to be told too.
  await app.goOffline();
  await addVerse(page, 'Romans 8:28');
  // Confirms that both verses are on the disk before the network returns and the older cloud copy,
  // which has just one, comes within reach.
  await expect.poll(() => savedItemCount(app)).toBe(2);
  await app.comeOnline();
  await expectInCloud(cloud, 'Romans 8:28');
  await expectService(page, 'John 3:16 | Romans 8:28');
});

test('a computer whose seat another has had meanwhile claims it again, and sends its service, also at a quit', async ({
  cloud,
  app,
}) => {
  const page = await openSignedIn(app, cloud);
  // The cloud forgets who holds the seat while the app still believes that it does. The app finds
  // out at its next request.
  const loseClaim = () => cloud.services.seats.forgetClaim(`teams/${CHURCHES.grace.teamId}/seats/hall`);
  loseClaim();
  await addVerse(page, 'John 3:16');
  await expectInCloud(cloud, 'John 3:16');
  await expectSyncStatus(page, 'Up to date');

  loseClaim();
  await addVerse(page, 'Romans 8:28');
  // The claim is lost again just before this quit, so claiming and sending both have to happen
  // while the app closes.
  await app.quit();
  expect(currentService(cloud)?.body).toContain('Romans 8:28');
});

test('a sign-in that the cloud no longer takes stops sync and says so, until a new one comes', async ({
  cloud,
  app,
}) => {
  const page = await openSignedIn(app, cloud);
  await addVerse(page, 'John 3:16');
  await expectInCloud(cloud, 'John 3:16');

  // Reading and writing are both refused, whatever the path under `/api/sync/`, so no request can
  // succeed and hide the lost sign-in.
  cloud.faults.add('GET /api/sync/{rest+}', { instead: { status: 401 } });
  cloud.faults.add('POST /api/sync/{rest+}', { instead: { status: 401 } });
  await addVerse(page, 'Romans 8:28');
  await expect(cloudButton(page)).toHaveAccessibleName('Cloud, signed out', SOON);
  // The pattern names no method, so any request to sync counts. An equal count after twelve
  // seconds means that the app has stopped trying.
  const count = asked(cloud, / \/api\/sync\//);
  await page.waitForTimeout(12_000);
  expect(asked(cloud, / \/api\/sync\//)).toBe(count);

  cloud.faults.clear();
  // The reloaded page signs in anew, and the verse added while signed out must then go up without
  // a further edit.
  await page.reload();
  await expectInCloud(cloud, 'Romans 8:28');
});
