/*
 * Imports songs through the dialog for other apps, as the operator would. The dialog is opened
 * from the Songs tab, a source gets its folder, and the review is confirmed. The steps are split
 * so that a test can stop at the review and finish with the shared last step.
 */
import { join } from 'node:path';
import { writeFiles } from '@backend/testing/writeFiles';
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
  // The label must carry a number, so this waits until the review has counted what it will import.
  await dialog.getByRole('button', { name: /^Import \d+/ }).click();
  await expect(dialog.getByRole('heading', { name: 'Import finished' })).toBeVisible({ timeout: 60_000 });
  return dialog.getByRole('status');
}

/** Puts SongSelect files, by their names, into a folder and imports it as an operator does. */
export async function importSongs(app: App, files: Record<string, string>): Promise<void> {
  const folder = join(app.home.path, 'Downloads');
  // The files must be in place before the folder is picked, or the search finds nothing.
  writeFiles(folder, files);

  const dialog = await openImportDialog(app.page);
  const source = dialog.getByRole('listitem', { name: 'CCLI SongSelect files' });
  await source.getByRole('button', { name: 'Choose folder' }).click();
  await app.desktop.pick(folder);
  // Continuing waits for the count, which shows that the folder has been read.
  await expect(source).toContainText(/\d songs? found/);

  await dialog.getByRole('button', { name: 'Continue' }).click();
  await importReviewed(dialog);
  await dialog.getByRole('button', { name: 'Show my songs' }).click();
}
