/*
 * Plays through the cards that greet a new operator, the tours started from Help, and the consents
 * asked for with a cloud. The setup for the whole file keeps the guides on, and the last group
 * replaces it to start past them. Cards are found by title and answered in the order the program
 * shows them, so a step left out stalls the ones after it. Outcomes are read from the page, the
 * output window and the test cloud's own records, while `look` saves pictures along the way.
 */
import type { Page } from '@playwright/test';
import type {} from '@/stores/unifiedStore';
import type { App } from './harness/App';
import { LAPTOP, PROJECTOR } from './harness/displays';
import { expect, test } from './harness/test';
import { signInQuickly } from './support/account';
import { newScreenPrompt } from './support/screens';
import { expectSoundScreen, openSettings } from './support/settings';
import { lyricBox, openNewSong, saveSong } from './support/songs';

test.use({ setup: { displays: [LAPTOP, PROJECTOR], guides: true } });

/**
 * A locator is looked up afresh at each use, so it may be made before its card opens. Without
 * `exact`, a title would also match as part of a longer one.
 */
const card = (page: Page, name: string) => page.getByRole('dialog', { name, exact: true });

/**
 * Saves two pictures per name, such as `guides-welcome-dark` and `guides-welcome-light`, and
 * compares them with nothing. It draws on `app.page`, the workspace of the latest launch, and
 * leaves that page in the light theme.
 */
async function look(app: App, name: string) {
  for (const theme of ['dark', 'light']) {
    await app.page.evaluate((theme) => document.documentElement.setAttribute('data-theme', theme), theme);
    await app.screenshot(`guides-${name}-${theme}`);
  }
}

/** Presses the button of each card in turn. */
async function answerCards(page: Page, answers: Record<string, string>) {
  // Entries come in the order they are written, which must be the order in which the cards appear.
  // Each click waits for its card to open.
  for (const [title, answer] of Object.entries(answers)) {
    await card(page, title).getByRole('button', { name: answer, exact: true }).click();
  }
}

test('a new church is asked about its projector, shown around, and left alone from then on', async ({
  app,
  page,
}) => {
  const check = card(page, 'Let’s check your projector');
  await check.waitFor();
  await expect(check.getByText('Step 1 of 2')).toBeVisible();
  // A count of zero is met at once by an empty page, so this means something only after the card
  // has been waited for.
  await expect(newScreenPrompt(page)).toHaveCount(0);
  await expectSoundScreen(page, 'projector');
  await look(app, 'projector');

  await check.getByRole('button', { name: 'No', exact: true }).click();
  await look(app, 'projector-help');
  await check.getByRole('button', { name: 'Try again' }).click();
  await check.getByRole('button', { name: 'Yes, I see it' }).click();
  // The wait is itself the check: it resolves once an output window has the projector's exact
  // position and inner size.
  await app.output(PROJECTOR);

  const welcome = card(page, 'Welcome to Orvane');
  await expect(welcome.getByText('Step 2 of 2')).toBeVisible();
  await look(app, 'welcome');
  await welcome.getByRole('button', { name: 'Show me around' }).click();

  const steps = [
    'Find verses, songs, and slides here',
    'This is your live output',
    'Your timeline',
    'Settings live up here',
  ];
  for (const [index, title] of steps.entries()) {
    const step = card(page, title);
    await expect(step.getByText(`${index + 1} of 4`)).toBeVisible();
    if (index === 0) await expectSoundScreen(page, 'tour');
    await look(app, `around-${index + 1}`);
    // One pattern serves all four cards, whether the button that moves on reads Next or Done.
    await step.getByRole('button', { name: /^(Next|Done)$/ }).click();
  }
  await expect(page.getByRole('dialog')).toHaveCount(0);

  const again = await app.relaunch();
  // A card that opens late would slip past an immediate count of zero, so it is given three
  // seconds to show up.
  await again.waitForTimeout(3000);
  await expect(again.getByRole('dialog')).toHaveCount(0);

  // As after an update.
  await again.evaluate(() => __unifiedStore().settings.setLastWhatsNewVersion('0.0.1'));
  // The reload starts the workspace again with the older version stored. The `Page` object stays
  // the same, so `again` and `app.page` both remain usable.
  await again.reload();
  await card(again, 'Help is in the top bar').waitFor();
  await look(app, 'news');
  await answerCards(again, { 'Help is in the top bar': 'Show me' });
  await card(again, 'Find verses, songs, and slides here').waitFor();
});

test('Help counts the first song at once, and leads through the real settings', async ({ app, page }) => {
  await page.setViewportSize({ width: 1024, height: 640 });
  await answerCards(page, {
    'Let’s check your projector': 'Skip for now',
    'Welcome to Orvane': 'Maybe later',
  });

  const help = page.locator('[data-tour="topbar.help"]');
  // A string here must match the whole text, in which the label and its counter run together
  // without a space.
  await expect(help).toHaveText('Help0 of 5');
  await openNewSong(page);
  await lyricBox(page).fill('Verse 1\nBe still, my soul');
  await saveSong(page);
  await expect(help).toHaveText('Help1 of 5');

  await help.click();
  await expectSoundScreen(page, 'help');
  await look(app, 'help');
  await page.getByRole('button', { name: "Show me: Build this Sunday's service" }).click();
  await page.getByRole('status', { name: 'Build your service here' }).waitFor();
  await look(app, 'hint');

  await help.click();
  await page.getByRole('button', { name: 'Show me: Set up your screen' }).click();
  await look(app, 'displays-1');
  await page.getByRole('button', { name: 'Settings' }).click();
  await card(page, 'Go to Displays').waitFor();
  await look(app, 'displays-2');
  await page.getByRole('tab', { name: 'Displays' }).click();
  for (const [index, title] of ['Scan for screens', 'Pick what each screen shows'].entries()) {
    await card(page, title).waitFor();
    // Carries on the numbering of the two pictures before the loop: indexes 0 and 1 give
    // `displays-3` and `displays-4`.
    await look(app, `displays-${index + 3}`);
    await card(page, title)
      .getByRole('button', { name: /^(Next|Done)$/ })
      .click();
  }
  await page.keyboard.press('Escape');

  await help.click();
  await page.getByRole('button', { name: 'Show me: Find a verse' }).click();
  await card(page, 'Click the Bible tab').waitFor();
  await look(app, 'verse-1');
  await page.getByRole('tab', { name: 'Bible' }).click();
  // Opening the tab leaves this card in place, so Next has to be pressed as well.
  await answerCards(page, { 'Click the Bible tab': 'Next' });
  await card(page, 'Search a verse').waitFor();
  await look(app, 'verse-2');
  await answerCards(page, { 'Search a verse': 'Next' });
  await card(page, 'Drag it onto the timeline').waitFor();
  await look(app, 'verse-3');
  await page.getByRole('button', { name: 'Close tour' }).click();
});

test('with a cloud, the terms and each consent are asked for once, and kept', async ({ app, cloud }) => {
  // The page comes from signing in, not from the `page` fixture, because `joinCloud` throws once
  // the program is running.
  const page = await signInQuickly(app, cloud);
  // The cloud adds the terms and usage cards to the projector and welcome ones, making four steps
  // where the first journey had two.
  await card(page, 'A quick note before you start').getByText('Step 1 of 4').waitFor();
  await look(app, 'terms');
  await answerCards(page, { 'A quick note before you start': 'Agree and continue' });
  const usage = card(page, 'Help us make Orvane better');
  await usage.getByText('Step 2 of 4').waitFor();
  await usage.getByRole('checkbox').check();
  await expectSoundScreen(page, 'usage');
  await look(app, 'usage');
  await answerCards(page, {
    'Help us make Orvane better': 'Save preferences',
    'Let’s check your projector': 'Skip for now',
    'Welcome to Orvane': 'Maybe later',
  });

  await page.getByRole('button', { name: 'Click to start' }).click();
  await look(app, 'microphone');
  await answerCards(page, { 'Before AutoPilot listens': 'Turn on the microphone' });
  const recording = card(page, 'Help catch missed verses?');
  await recording.waitFor();
  await look(app, 'recording');
  await recording.getByRole('button', { name: 'Save audio' }).click();
  await expect(recording).toHaveCount(0);
  // Polls because the choice reaches the cloud in its own time. The array must match in length
  // too, so a second consent would fail, while further fields in the record are allowed.
  await expect
    .poll(() => cloud.services.teams.recordingConsents)
    .toMatchObject([{ choice: 'keep', platform: 'desktop' }]);

  const settings = await openSettings(page, 'Account');
  const keep = settings.getByRole('switch', { name: 'Help catch missed verses' });
  await expect(keep).toBeChecked();
  await expect(settings.getByRole('switch', { name: 'Share usage data' })).toBeChecked();
  await look(app, 'privacy');
  await keep.click();
  await expect(keep).not.toBeChecked();
  // Unlike the match above, `toEqual` allows no further fields: turning the switch off must leave
  // exactly this in the team's document.
  await expect
    .poll(() => cloud.state.documents.read('teams/grace-chapel').recording)
    .toEqual({ keep: false });
});

test.describe('past the guides', () => {
  // Replaces the file's setup as a whole. With `guides` gone, `App` falls back to false and passes
  // `PAST_THE_GUIDES` as the first settings.
  test.use({ setup: { displays: [LAPTOP] } });

  test('a reported problem reaches the publisher', async ({ app, cloud }) => {
    const page = await signInQuickly(app, cloud);
    await page.locator('[data-tour="topbar.help"]').click();
    await page.getByRole('button', { name: 'Report a problem' }).click();

    const send = page.getByRole('button', { name: 'Send', exact: true });
    await expect(send).toBeDisabled();
    // The spaces at both ends are deliberate: the report is expected to arrive without them.
    await page.getByPlaceholder('What went wrong?').fill('  The projector is blue.  ');
    await look(app, 'report');
    await send.click();
    await page.getByText("Thanks — we got it and we'll take a look.").waitFor();
    // Read once without polling, which relies on the thanks appearing only after the report has
    // arrived.
    expect(cloud.services.support.reports).toMatchObject([{ description: 'The projector is blue.' }]);

    await page.keyboard.press('Escape');
    await openSettings(page, 'Account');
    await expectSoundScreen(page, 'the Account tab');
  });
});
