/*
 * Opens and closes the Settings dialog for a test, and checks a screen for accessibility and
 * clipping. The dialog is looked up afresh for each use, so closing can be proved by its count
 * falling to zero. Options are pressed on the General tab, where opening lands by default.
 */
import { AxeBuilder } from '@axe-core/playwright';
import { expect, type Page } from '@playwright/test';

const settingsDialog = (page: Page) => page.getByRole('dialog', { name: 'Settings' });

export async function openSettings(page: Page, tab = 'General') {
  await page.locator('[data-tour="topbar.settings"]').click();
  await settingsDialog(page).getByRole('tab', { name: tab }).click();
  return settingsDialog(page);
}

export async function closeSettings(page: Page) {
  await page.keyboard.press('Escape');
  await expect(settingsDialog(page)).toHaveCount(0);
}

export async function chooseSettings(page: Page, ...options: string[]) {
  const dialog = await openSettings(page);
  for (const name of options) await dialog.getByRole('button', { name, exact: true }).click();
  await closeSettings(page);
}

/** No serious accessibility finding, and nothing that overflows its frame. */
export async function expectSoundScreen(page: Page, name: string) {
  // Colours and sizes are measured at rest. Endless animations are let through, as waiting for
  // them would run into the timeout.
  await page.waitForFunction(() =>
    document
      .getAnimations()
      .every(
        (animation) =>
          animation.playState !== 'running' || animation.effect?.getTiming().iterations === Infinity,
      ),
  );

  const { violations } = await new AxeBuilder({ page }).setLegacyMode().analyze();
  const serious = violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => nodes.map((node) => `${id}: ${node.html.slice(0, 200)}`));
  // A soft failure lets the clipping check below run as well.
  expect.soft(serious, name).toEqual([]);

  // One pixel of overflow is allowed for rounding: content of 401 in a frame of 400 passes, 402 is
  // reported.
  const clipped = await page
    .locator('html, header, main, [data-panel], [role="dialog"]')
    .evaluateAll((frames) =>
      frames
        .filter(
          (frame) => frame.scrollWidth > frame.clientWidth + 1 || frame.scrollHeight > frame.clientHeight + 1,
        )
        .map((frame) => frame.outerHTML.slice(0, 120)),
    );
  expect.soft(clipped, name).toEqual([]);
}
