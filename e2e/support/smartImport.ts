import { join } from 'node:path';
import { expect, type Locator, type Page } from '@playwright/test';
import type { App } from '../harness/App';
import { openTab } from './browser';

export const openLpFolder = (app: App) => join(app.home.path, '.local', 'share', 'openlp');

export async function openImportDialog(page: Page): Promise<Locator> {
  const tab = await openTab(page, 'Songs');
  await tab.locator('[aria-haspopup="menu"]').first().click();
  await page.getByRole('menuitem', { name: 'Import from other apps…' }).click();
  return page.getByRole('dialog', { name: 'Import from other apps' });
}

/** From the review to the end; answers the summary. */
export async function importReviewed(dialog: Locator): Promise<Locator> {
  await dialog.getByRole('button', { name: /^Import \d+/ }).click();
  await expect(dialog.getByRole('heading', { name: 'Import finished' })).toBeVisible({ timeout: 60_000 });
  return dialog.getByRole('status');
}
