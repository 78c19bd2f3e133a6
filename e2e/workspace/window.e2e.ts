/*
 * Exercises the window as a whole: panel sizes, themes, layouts, the settings dialog and the
 * microphone test. Sizes are changed with real mouse drags and read back from the panels' boxes,
 * and the appearance tests walk through combinations of theme, layout and window size. The
 * projector is set up just for the last test, inside its own describe block.
 */
import type { Page } from '@playwright/test';
import { LAPTOP, PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import { openOutputs } from '../support/live';
import { chooseSettings, closeSettings, expectSoundScreen, openSettings } from '../support/settings';

const panelBox = (page: Page, name: string) => page.locator(`[data-panel="${name}"]`).boundingBox();

/**
 * Grabs the middle of the handle and moves in four steps, so that the page sees a drag and not one
 * jump. A positive dx goes right and a negative dy goes up.
 */
async function dragHandle(page: Page, name: string, dx: number, dy: number) {
  const box = await page.getByRole('separator', { name }).boundingBox();
  if (!box) throw new Error(`${name} has no handle`);

  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + dx, y + dy, { steps: 4 });
  await page.mouse.up();
}

test('dragged sizes, the layout and the theme survive a reload', async ({ page }) => {
  await page.setViewportSize({ width: 1920, height: 1080 });
  await dragHandle(page, 'Library width', 300, 0);
  await dragHandle(page, 'Timeline height', 0, -100.5);
  await expect.poll(() => panelBox(page, 'browser')).toMatchObject({ width: 644 });

  await chooseSettings(page, 'Light', 'Grid');
  // Dragged in the Grid layout, after the timeline was dragged before the switch. The timeline's
  // height can therefore be checked only once the layout is back on Timeline.
  await dragHandle(page, 'Preview width', -120, 0);
  await page.reload();

  await expect(page.locator('html')).toHaveAttribute('data-theme', 'light');
  await expect.poll(() => panelBox(page, 'preview')).toMatchObject({ width: 520 });
  // Of the library only the fact that it is expanded is kept.
  await expect.poll(() => panelBox(page, 'browser')).toMatchObject({ width: 576 });

  await chooseSettings(page, 'Timeline');
  await expect.poll(() => panelBox(page, 'timeline')).toMatchObject({ height: 340 });
});

test('the microphone test shows a moving level, and plays back what it heard', async ({ app, page }) => {
  const dialog = await openSettings(page, 'Audio');
  await dialog.getByRole('radio', { name: 'Fake Audio Input 1' }).check();
  await dialog.getByRole('button', { name: 'Test microphone' }).click();

  // A meter that is not there yet gives NaN, which is not above 0, so the wait goes on until a
  // real level shows.
  await page.waitForFunction(() => Number(document.querySelector('[role="meter"]')?.ariaValueNow) > 0);
  await app.screenshot('settings-audio');

  await dialog.getByRole('button', { name: 'Play recording' }).click();
  // The button has to appear before it can be pressed, which proves that playback began.
  await dialog.getByRole('button', { name: 'Stop playing' }).click();
  await expect(dialog.getByRole('button', { name: 'Record again' })).toBeVisible();
  await expect(dialog.getByRole('alert')).toHaveCount(0);
});

for (const theme of ['Dark', 'Light']) {
  test(`the ${theme} theme is accessible and unclipped in both layouts, small and large`, async ({
    app,
    page,
  }) => {
    // Each theme goes through four workspace screens and three settings tabs, so the test gets
    // three times the usual time.
    test.slow();

    for (const layout of ['Timeline', 'Grid']) {
      await chooseSettings(page, theme, layout);

      for (const size of [
        { width: 1920, height: 1080 },
        { width: 1024, height: 640 },
      ]) {
        // Gives names such as workspace-dark-grid-1024, used for both the check and the picture;
        // each combination needs its own.
        const name = `workspace-${theme}-${layout}-${size.width}`.toLowerCase();
        await page.setViewportSize(size);
        await expectSoundScreen(page, name);
        await app.screenshot(name);
      }
    }

    // These run in what the loops above left behind: the Grid layout at 1024 by 640.
    for (const tab of ['General', 'Audio', 'Bibles']) {
      const name = `settings-${theme}-${tab}`.toLowerCase();
      await openSettings(page, tab);
      await expectSoundScreen(page, name);
      await app.screenshot(name);
      await closeSettings(page);
    }
  });
}

test.describe('with a projector', () => {
  test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });

  test('Escape closes a popover first, then its dialog', async ({ app, page }) => {
    await openOutputs(app, ['MAIN']);
    const dialog = await openSettings(page, 'Displays');
    const roles = page.getByRole('listbox', { name: 'Screen role' });
    await dialog.getByRole('combobox', { name: 'Select screen role', disabled: false }).click();
    await roles.waitFor();

    await page.keyboard.press('Escape');
    // The list must be gone while the dialog is still modal. If one Escape closed both, the next
    // check would fail.
    await expect(roles).toHaveCount(0);
    await expect(dialog).toHaveAttribute('aria-modal', 'true');

    await closeSettings(page);
  });
});
