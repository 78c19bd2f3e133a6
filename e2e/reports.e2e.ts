/*
 * Checks end to end what usage events, crash reports and support reports carry to the cloud
 * services, and when they may be sent at all. One test turns consent on and off through the
 * settings switch and compares what arrived before, between and after. The other agrees through
 * the store, causes errors in both processes and searches everything received for planted secrets.
 * Both throw the same planted message in the page and force uploads instead of waiting for the
 * timer.
 */
import type { Page } from '@playwright/test';
import type { TelemetryConsent } from '@shared/telemetry/envelope';
import { expect, test } from './harness/test';
import { signInQuickly } from './support/account';
import { whenServiceLoaded } from './support/live';
import { closeSettings, openSettings } from './support/settings';
import { addVerse } from './support/workspace';

/**
 * Each entry is a piece of PLANTED, so a report that was only partly redacted still fails on the
 * piece that is left.
 */
const SECRETS = ['ann@church.example', 'Ann Lee', 's3cret'];
const PLANTED = 'Lost C:\\Users\\Ann Lee\\songs.db of ann@church.example, token: s3cret';

/**
 * The state is handed over as an argument because the inner function runs in the page and cannot
 * see the test's variables.
 */
const setConsent = (page: Page, state: TelemetryConsent) =>
  page.evaluate((state) => __unifiedStore().settings.setTelemetryConsent(state), state);

async function pressUsageSwitch(page: Page): Promise<void> {
  const settings = await openSettings(page, 'Account');
  await settings.getByRole('switch', { name: 'Share usage data' }).click();
  await closeSettings(page);
}

/** What the program does by itself every half minute. */
const upload = (page: Page) => page.evaluate(() => window.appAPI.telemetry.drainNow());

async function throwInPage(page: Page): Promise<void> {
  await page.evaluate((message) => {
    // The timer lets evaluate finish first, so the error goes uncaught in the page instead of
    // rejecting the test's own call.
    setTimeout(() => {
      throw new Error(message);
    });
  }, PLANTED);
}

test('nothing is reported before the operator agrees, nor after they no longer do', async ({
  cloud,
  app,
}) => {
  app.problems.expect(/Ann Lee/);
  // Without accounts the workspace opens at once.
  const page = await app.launch({ env: { OV_FIREBASE_API_KEY: '' } });
  const { telemetry, crashReports } = cloud.services;
  const kinds = () => telemetry.events().map(({ event_name }) => event_name);
  const waiting = () => page.evaluate(() => window.appAPI.telemetry.size());
  await whenServiceLoaded(page);
  await addVerse(page, 'John 3:16');
  await throwInPage(page);
  await upload(page);
  // With an upload just forced, the empty lists cannot be put down to the timer not having fired
  // yet.
  expect([kinds(), crashReports.events, crashReports.sessions]).toEqual([[], [], []]);

  await pressUsageSwitch(page);
  await addVerse(page, 'John 3:17');
  await expect
    .poll(async () => {
      // Uploading anew in each round also catches an event that is queued only after the previous
      // upload.
      await upload(page);
      return kinds();
    })
    .toEqual(expect.arrayContaining(['consent.changed', 'slide.added']));
  const [event] = telemetry.events('slide.added');
  expect(event).toMatchObject({ user_id: null, system: { os: 'linux' } });
  await expect.poll(() => crashReports.sessions.length).toBeGreaterThan(0);

  await app.goOffline();
  // Marks where the earlier events end: if 5 had arrived by now, laterEvents starts at the sixth.
  const arrived = kinds().length;
  await addVerse(page, 'John 3:18');
  await expect.poll(waiting).toBeGreaterThan(0);
  await pressUsageSwitch(page);
  // The slide event that was waiting is dropped, and the one entry left is the notice of the
  // withdrawal itself, as the checks below show.
  await expect.poll(waiting).toBe(1);
  await app.comeOnline();
  const laterEvents = () => telemetry.events().slice(arrived);
  // An upload that is under way already is not waited for.
  await expect
    .poll(async () => {
      await upload(page);
      return laterEvents().length;
    })
    .toBeGreaterThan(0);

  const [last, ...others] = laterEvents();
  expect(others).toEqual([]);
  expect(last).toMatchObject({
    event_name: 'consent.changed',
    install_id: null,
    properties: { granted: false },
  });
});

test('an error of either process and a reported problem arrive without secrets', async ({ cloud, app }) => {
  app.problems.expect(/Ann Lee/);
  const { telemetry, crashReports, support } = cloud.services;
  const page = await signInQuickly(app, cloud);
  await setConsent(page, 'opted-in');
  await expect.poll(() => crashReports.sessions.length).toBeGreaterThan(0);

  await throwInPage(page);
  await page.evaluate((path) => window.mediaAPI.searchForFile(path), `../${PLANTED}`);
  // At least two events are awaited, as an error is expected from each process.
  await expect.poll(() => crashReports.events.length).toBeGreaterThan(1);
  await expect
    .poll(async () => {
      await upload(page);
      return telemetry.events('error.report').map(({ properties }) => properties.source);
    })
    .toEqual(expect.arrayContaining(['main', 'renderer']));

  const answer = await page.evaluate(
    (line) =>
      window.appAPI.support.submitReport({
        description: 'The screen went dark',
        sessionId: null,
        recentRendererLogs: [line],
      }),
    PLANTED,
  );
  expect(answer).toMatchObject({ ok: true });
  // Only the account's folder name is replaced; the rest of the path survives for support to read.
  expect(support.reports[0]?.recent_logs).toContain('C:\\Users\\<user>\\songs.db');

  // This comes before everything is gathered, so the search for secrets covers this report too.
  app.throwInMainProcess();
  await expect.poll(() => JSON.stringify(crashReports.events)).toContain('Injected fault');

  // Searching the serialised whole finds a secret in any nested field. The secrets hold no
  // character that JSON escapes, so a plain substring search is enough.
  const everything = JSON.stringify([telemetry.events(), crashReports.events, support.reports]);
  for (const secret of SECRETS) expect(everything).not.toContain(secret);
});
