/*
 * Drives the program with simulated displays that are plugged in, unplugged, resized and
 * rearranged, and checks which window shows the slides on which screen. The tests give screens
 * their roles through the new-screen prompt, the connectScreen helper or the Displays settings,
 * then read the output windows themselves. Several restart the program to see what it remembers.
 * Window changes arrive with a delay, so most checks poll, and a page taken before a restart must
 * be replaced by the new one.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Locator, Page } from '@playwright/test';
import type { App } from './harness/App';
import { LAPTOP, PROJECTOR, STAGE_MONITOR, type TestDisplay } from './harness/displays';
import { expect, test } from './harness/test';
import { photograph, shownLayer } from './support/live';
import { lyricSlide, saveSongPreset, setService, skipSampleService } from './support/liveService';
import { connectScreen, newScreenPrompt, pickRole } from './support/screens';
import { chooseSettings, closeSettings, expectSoundScreen, openSettings } from './support/settings';
import { timelinePanel } from './support/timeline';

test.beforeEach(({ app }) => skipSampleService(app));

const LINES = ['Amazing grace', 'How sweet the sound'] as const;

const tile = (settings: Locator, number: number) =>
  settings.getByRole('listitem', { name: `Screen ${number}` });
/**
 * Returns a function so that a poll finds the window afresh in each round. A window that closes
 * while its title is being read gives 'closed'; a failure to find the output still rejects.
 */
const titleOn = (app: App, display: TestDisplay) => async () =>
  (await app.output(display)).title().catch(() => 'closed');

/**
 * Puts LINES[0] live and returns only when the output shows it. The preset is saved first because
 * the slides refer to it by its name, and the second line stays ready for a later key press.
 */
async function presentFirstLine(page: Page, output: Page): Promise<void> {
  await saveSongPreset(page, 'blue', { fill: '#102060' });
  await setService(
    page,
    LINES.map((line) => lyricSlide(line, 'blue')),
  );
  await page.keyboard.press('Space');
  await expect(shownLayer(output)).toContainText(LINES[0]);
}

/**
 * The number overlays are windows on data: pages. Each gives its title and the x of its window,
 * such as 'Display 2 at -240'. One that closes during the read gives an empty string, so a poll
 * for an exact list simply tries again.
 */
async function numbersShown(app: App): Promise<string[]> {
  const read = (overlay: Page) => overlay.evaluate(() => `${document.title} at ${screenX}`).catch(() => '');
  return Promise.all(app.desktop.windows('data:text/html').map(read));
}

/**
 * The menu is looked up on the whole page and not within the screen's tile. Waiting until it has
 * gone keeps the next call from finding this menu instead of its own.
 */
async function chooseScreenSetting(screen: Locator, name: string): Promise<void> {
  const menu = screen.page().getByRole('listbox', { name: 'Screen settings' });

  await screen.getByRole('button', { name: 'Screen settings' }).click();
  await menu.getByRole('option', { name }).click();
  await expect(menu).toHaveCount(0);
}

test('a projector that is plugged in is offered, filled, and restored unasked after a restart', async ({
  app,
  page,
}) => {
  const projector = { ...PROJECTOR, label: 'EPSON PJ' };
  const prompt = newScreenPrompt(page);

  await app.plugIn(projector);
  await expect(prompt).toContainText('We found a new screen: Epson projector. What should it show?');
  await expectSoundScreen(page, 'the new-screen prompt');
  await app.screenshot('screens-prompt');

  await prompt.getByRole('button', { name: 'Yes, use it for the congregation' }).click();
  await presentFirstLine(page, await app.output(projector));
  await expect(prompt).toHaveCount(0);

  // The old page ends with the old process, so the check for a prompt has to use the page returned
  // here.
  const restarted = await app.relaunch();
  await expect.poll(titleOn(app, projector)).toBe('Orvane - Epson projector');
  await expect(newScreenPrompt(restarted)).toHaveCount(0);

  // The window that a reloaded page leaves behind gives way to its replacement.
  const before = await app.output(projector);
  await restarted.reload();
  await expect.poll(() => before.isClosed()).toBe(true);
  await expect.poll(titleOn(app, projector)).toBe('Orvane - Epson projector');
  // The replacement took the old window's place; a second output beside it would make this 2.
  expect(app.outputs()).toHaveLength(1);
});

test('a loose cable costs only its own screen, which comes back with the live slide', async ({
  app,
  page,
}) => {
  const main = await connectScreen(app, PROJECTOR);
  const stage = await connectScreen(app, STAGE_MONITOR, 'Stage display');
  await presentFirstLine(page, main);
  // Matches either label, so the same locator can follow the change from Live to Preview and back.
  const mark = timelinePanel(page).getByText(/^(Live|Preview)$/);
  await expect(mark).toHaveText('Live');

  // A screen that goes on in another mode is the same one.
  const smaller = { ...PROJECTOR, width: 1280, height: 720 };
  await app.desktop.changeMode(smaller);
  // Compares the page objects themselves: the window was kept through the mode change, not closed
  // and opened again with the same content.
  expect(await app.output(smaller)).toBe(main);
  await expect(shownLayer(main)).toContainText(LINES[0]);
  await app.desktop.changeMode(PROJECTOR);
  await app.output(PROJECTOR);
  await expect(newScreenPrompt(page)).toHaveCount(0);

  // The laptop's screen has the projector's size, and must not inherit its slides.
  await app.unplug(PROJECTOR);
  const notice = page.getByText('Audience screen was disconnected');
  await expect(notice).toBeVisible();
  // The stage screen is the one output left; the next line makes sure that it is the original
  // window.
  await expect.poll(() => app.outputs().length).toBe(1);
  expect(stage.isClosed()).toBe(false);
  await expect(mark).toHaveText('Preview');

  // The notice leaves the prompt for a stand-in within reach.
  await app.plugIn({ label: 'Spare', x: 3840, y: 0, width: 1024, height: 768 });
  await newScreenPrompt(page).getByRole('button', { name: 'Not now' }).first().click();

  await app.plugIn(PROJECTOR);
  // No key is pressed after the cable is back, so the slide has to return by itself.
  await expect(shownLayer(await app.output(PROJECTOR))).toContainText(LINES[0]);
  await expect(mark).toHaveText('Live');
  await expect(notice).toHaveCount(0);
  await expect(newScreenPrompt(page)).toHaveCount(0);
});

test('screens show their numbers, trade roles, take names and can be forgotten', async ({ app, page }) => {
  await presentFirstLine(page, await connectScreen(app, PROJECTOR));
  await app.plugIn(STAGE_MONITOR);
  await newScreenPrompt(page).getByRole('button', { name: 'Not now' }).first().click();
  await expect(newScreenPrompt(page)).toHaveCount(0);

  const settings = await openSettings(page, 'Displays');
  // Numbers do not follow the order of plugging in: the stage monitor came second but is screen 2,
  // left of the laptop at a negative x, and the projector is screen 3.
  const [left, right] = [tile(settings, 2), tile(settings, 3)];
  await expect(tile(settings, 1).getByRole('combobox')).toBeDisabled();

  await left.getByRole('button', { name: 'Flash' }).click();
  await expect.poll(() => numbersShown(app)).toEqual(['Display 2 at -240']);
  await right.getByRole('button', { name: 'Flash' }).click();
  // The exact list also proves that the overlay of the first flash has gone by now.
  await expect.poll(() => numbersShown(app)).toEqual(['Display 3 at 3600']);

  await left.getByRole('combobox').click();
  await expect(page.getByRole('option', { name: 'Takes over from “Audience”' })).toBeVisible();
  await app.screenshot('screens-settings');
  // Leaves the menu without choosing, so the roles are still as they were when the next step picks
  // one.
  await page.keyboard.press('Escape');

  // The left screen had no role to give in return, so the right one loses the audience role and
  // ends up unused, which leaves one output.
  await pickRole(left, 'Audience screen');
  await expect(shownLayer(await app.output(STAGE_MONITOR))).toContainText(LINES[0]);
  await expect.poll(() => app.outputs().length).toBe(1);
  await expect(right).toContainText('Not in use');

  await pickRole(right, 'Livestream');
  // Here both screens have a role, so they trade: the right one goes from livestream to audience,
  // and the left one becomes the livestream.
  await pickRole(right, 'Audience screen');
  await expect(page.getByText('is now your livestream')).toBeVisible();
  await expect.poll(titleOn(app, STAGE_MONITOR)).toBe('Orvane - Livestream');
  await expect(shownLayer(await app.output(PROJECTOR))).toContainText(LINES[0]);
  await pickRole(left, 'Audience screen');
  // Leaves the left screen as the only output, so that switching it off further down brings the
  // count to 0.
  await pickRole(right, 'Not in use');

  await left.getByRole('button', { name: 'Audience', exact: true }).click();
  // The line break is typed as Enter and confirms the name.
  await page.keyboard.type('Left wall\n');
  await left.getByRole('button', { name: 'Left wall' }).click();
  await page.keyboard.type('A mistake');
  // Escape drops the second name; the switch below is still found under 'Left wall'.
  await page.keyboard.press('Escape');
  await left.getByRole('switch', { name: 'Show on Left wall' }).click();
  await expect.poll(() => app.outputs().length).toBe(0);

  await settings.getByRole('button', { name: 'Advanced' }).click();
  await expectSoundScreen(page, 'the Displays tab');
  await settings.getByRole('button', { name: 'Forget all' }).click();
  await page
    .getByRole('dialog', { name: 'Forget all screens?' })
    .getByRole('button', { name: 'Forget all' })
    .click();
  await expect(left).toContainText('Not in use');
  // Forgotten screens count as new again, but the prompt holds back while the settings are open
  // and appears once they close.
  await expect(newScreenPrompt(page)).toHaveCount(0);
  await closeSettings(page);
  await expect(newScreenPrompt(page)).toBeVisible();
});

test('the workspace leaves the screen that the slides go to, and never opens under them', async ({ app }) => {
  // Has the projector's position and size under another label, so that later only the label can
  // tell the two apart.
  const monitor = { ...PROJECTOR, label: 'Second monitor' };
  const page = await app.launch({ displays: [LAPTOP, monitor] });
  await newScreenPrompt(page).getByRole('button', { name: 'Not now' }).first().click();
  // Reads app.page on every call because each relaunch replaces it. While the page cannot answer,
  // null keeps a poll going.
  const place = () => app.page.evaluate(() => screenX).catch(() => null);
  // Gives empty text while the file cannot be read, so that a poll can wait for it to appear.
  const settings = () => readFile(join(app.dataFolder, 'settings.json'), 'utf8').catch(() => '');

  await app.desktop.moveWindow(page, { left: 2200, top: 60 });
  // The relaunch must wait until the window's place has been written together with the monitor's
  // label, or there would be nothing to restore.
  await expect.poll(settings).toContain(monitor.label);
  await app.relaunch();
  expect(await place()).toBe(2200);

  await app.relaunch({ displays: [LAPTOP, PROJECTOR] });
  // An x of 2200 lies on the second screen and anything below 1920 is off it. The remembered place
  // belongs to the other label, so it is not used here although the geometry is the same.
  expect(await place()).toBeLessThan(1920);

  await app.desktop.moveWindow(app.page, { left: 2200, top: 60 });
  await expect.poll(settings).toContain(PROJECTOR.label);
  await newScreenPrompt(app.page).getByRole('button', { name: 'Yes, use it for the congregation' }).click();
  await app.output(PROJECTOR);
  // Giving the projector to the congregation moves the workspace off it while the program is
  // running, without a restart.
  await expect.poll(place).toBeLessThan(1920);
});

test('like screens that were rearranged raise a warning, and swapping them sticks', async ({ app }) => {
  // Twins share one size and differ only in label and x. At 1920 and 3200 they stand side by side,
  // since 1920 + 1280 = 3200.
  const twinAt = (label: string, x: number) => ({ label, x, y: 0, width: 1280, height: 720 });
  await app.launch();
  // The ids that these two use up are the ones the twins get after the restart.
  for (const display of [twinAt('One', 1920), twinAt('Two', 3200)]) {
    await app.plugIn(display);
    await app.unplug(display);
  }
  await connectScreen(app, twinAt('A', 1920));
  await connectScreen(app, twinAt('B', 3200), 'Stage display');

  // Both twins move to the other side of the laptop in the same order: A spans -2560 to -1280, and
  // B spans -1280 to 0.
  const [left, right] = [twinAt('A', -2560), twinAt('B', -1280)];
  const page = await app.relaunch({ displays: [LAPTOP, left, right] });
  await expect(page.getByText('"Audience" and "Stage" might be swapped.')).toBeVisible();
  // Until the operator decides, the roles stay as they were, with the audience on A.
  await expect.poll(titleOn(app, left)).toBe('Orvane - Audience');

  await page.getByRole('button', { name: 'Flash numbers' }).click();
  // One overlay for each screen, the laptop's included.
  await expect.poll(() => app.desktop.windows('data:text/html').length).toBe(3);
  await page.getByRole('button', { name: 'Swap screens' }).click();
  await expect.poll(titleOn(app, right)).toBe('Orvane - Audience');

  const restarted = await app.relaunch();
  // This restart keeps the displays where they are, so it shows that the swap itself was saved and
  // that the warning does not return.
  await expect.poll(titleOn(app, right)).toBe('Orvane - Audience');
  await expect.poll(titleOn(app, left)).toBe('Orvane - Stage');
  await expect(restarted.getByText("Can't tell your screens apart")).toHaveCount(0);
});

test('quality waits for the next slide, cropping is warned of, and the stream takes its key colour', async ({
  app,
  page,
}) => {
  // Counts the rows of device pixels that the output draws, which shows its real quality whatever
  // the window's size. A window 1080 high with a ratio of 2/3 gives 720, and rounding removes the
  // fraction's error.
  const density = (output: Page) => output.evaluate(() => Math.round(devicePixelRatio * innerHeight));
  // A 4:3 screen, so filling it cuts the sides off a wider slide: a 16:9 slide 768 high would be
  // about 1365 wide, and only 1024 fit.
  const oldMonitor = { label: 'Old monitor', x: 3840, y: 0, width: 1024, height: 768 };

  await chooseSettings(page, 'Dark');
  const main = await connectScreen(app, PROJECTOR);
  const stream = await connectScreen(app, oldMonitor, 'Livestream');
  await presentFirstLine(page, main);

  const settings = await openSettings(page, 'Displays');
  await chooseScreenSetting(tile(settings, 2), '720p');
  await chooseScreenSetting(tile(settings, 3), 'Scale to Fill');
  await tile(settings, 3).getByRole('button', { name: 'Screen settings' }).click();
  await expect(page.getByText("The edges of your slides won't show on this screen.")).toBeVisible();
  await app.screenshot('screens-settings-dark');
  await page.keyboard.press('Escape');

  await settings.getByRole('button', { name: 'Advanced' }).click();
  await settings.getByRole('radio', { name: 'Chroma key' }).check();
  // Samples a point at half the width and a tenth of the height, away from the middle of the
  // slide, and expects pure green there.
  await expect.poll(async () => (await photograph(stream)).colorAt(0.5, 0.1)).toEqual([0, 255, 0]);
  await settings.getByText('OBS or vMix setup').scrollIntoViewIfNeeded();
  await app.screenshot('screens-advanced-dark');
  await closeSettings(page);

  // The choice of 720p was made before this, yet the slide that is already live keeps its 1080
  // rows. Only the step to the second line brings the change.
  expect(await density(main)).toBe(1080);
  await page.keyboard.press('ArrowRight');
  await expect(shownLayer(main)).toContainText(LINES[1]);
  await expect.poll(() => density(main)).toBe(720);

  await app.relaunch();
  // The output is looked up in each round because the restart opens a new window, which starts
  // with the saved quality.
  await expect.poll(async () => density(await app.output(PROJECTOR))).toBe(720);
});
