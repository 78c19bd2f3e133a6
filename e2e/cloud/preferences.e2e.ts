import type { Locator, Page } from '@playwright/test';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';
import { createLook, openPresetManager } from '../support/editor';

async function openGridSwitch(page: Page): Promise<Locator> {
  await openPresetManager(page);
  await createLook(page, 'Song lyrics');
  await page.getByRole('button', { name: 'Canvas settings' }).click();
  await page.getByRole('button', { name: 'View' }).click();
  return page.getByRole('switch', { name: 'Show grid' });
}

test("the design editor's preferences follow a person to another computer, through an outage", async ({
  cloud,
  app,
  addComputer,
}) => {
  const other = await addComputer();
  const grid = await openGridSwitch(await signInQuickly(app, cloud));
  const otherGrid = await openGridSwitch(await signInQuickly(other, cloud, { seat: 'youth' }));

  await grid.click();
  await expect(otherGrid).toBeChecked();

  await app.goOffline();
  await otherGrid.click();
  await expect(grid).toBeChecked();
  await app.comeOnline();
  await expect(grid).not.toBeChecked();
});
