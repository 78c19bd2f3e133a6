/*
 * Finds the parts of the song editor and drives it from opening to saving. The locators are looked
 * up on each use, so they hold across a reopened dialog. Opening and saving each wait for the
 * editor to appear or go, which lets a test carry on at once.
 */
import { expect, type Page } from '@playwright/test';
import { chooseOnCard, openTab } from './browser';

/**
 * One locator serves a new song and an existing one, since only the title differs.
 */
export const lyricEditor = (page: Page) => page.getByRole('dialog', { name: /^(New|Edit) Song$/ });

export const lyricBox = (page: Page) => lyricEditor(page).getByRole('textbox', { name: 'Lyrics' });

export const sectionCards = (page: Page) =>
  page.getByRole('list', { name: 'Sections' }).getByRole('listitem');

export const previewSlides = (page: Page) =>
  lyricEditor(page).getByRole('list', { name: 'Preview' }).getByRole('listitem');

export const slideEditor = (page: Page) => page.getByRole('dialog', { name: 'Edit slides' });

export async function openNewSong(page: Page): Promise<void> {
  const tab = await openTab(page, 'Songs');
  await tab.getByRole('button', { name: 'Import songs' }).first().click();
  await page.getByRole('menuitem', { name: 'New song' }).click();
  // With the focus in the lyrics, a test can type straight away.
  await expect(lyricBox(page)).toBeFocused();
}

export async function openSong(page: Page, title: string): Promise<void> {
  await openTab(page, 'Songs');
  await chooseOnCard(page, title, 'Edit');
  await lyricEditor(page).waitFor();
}

export async function saveSong(page: Page): Promise<void> {
  await lyricEditor(page)
    .getByRole('button', { name: /^(Save|Add to library)$/ })
    .click();
  await expect(lyricEditor(page)).toHaveCount(0);
}

/** In the slide editor: presses on these words on the slide and types others in their place. */
export async function typeOverOnSlide(page: Page, words: string, text: string): Promise<void> {
  const stage = slideEditor(page).locator('[data-tour="slideeditor.slide"]');
  // The hint lets the click through to the box under it.
  await stage.getByText(words, { exact: true }).hover({ force: true });
  // The slide must be at rest before the click, or the words could move from under the pointer.
  await stage.evaluate((element) => Promise.all(element.getAnimations().map(({ finished }) => finished)));
  await stage.getByText(words, { exact: true }).click({ force: true });
  // Without the focus in the box, select-all and the typing would go elsewhere on the page.
  await expect(stage.getByRole('textbox')).toBeFocused();
  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.type(text);
}
