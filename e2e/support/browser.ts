import { expect, type Locator, type Page } from '@playwright/test';
import type { MediaItem } from '@shared/media/mediaItem';
import type { PlainTextSlideData } from '@shared/slides/deck';
import type { SongData } from '@shared/song/song';
import type { App } from '../harness/App';

type TabName = 'Bible' | 'Songs' | 'Slides' | 'Media';

export const libraryPanel = (page: Page) => page.getByRole('region', { name: 'Library', exact: true });

/** Shows a tab, unless it is showing already, and answers its content. */
export async function openTab(page: Page, name: TabName): Promise<Locator> {
  const tab = libraryPanel(page).getByRole('tab', { name });
  if ((await tab.getAttribute('aria-selected')) !== 'true') await tab.click();

  return libraryPanel(page).getByRole('tabpanel', { name });
}

export async function searchTab(page: Page, name: TabName, text: string): Promise<Locator> {
  const tab = await openTab(page, name);
  await tab.getByRole('searchbox').fill(text);
  return tab;
}

/** The cards that are drawn, which are those near the visible part of the list. */
export const libraryCards = (page: Page) => libraryPanel(page).locator('[data-browser-card]');

/** By its whole title: a song's, a reference, or a file's name as the library shows it. */
export function libraryCard(page: Page, title: string): Locator {
  return libraryCards(page).filter({ has: page.getByText(title, { exact: true }) });
}

export async function pressOnCard(page: Page, title: string, action: 'Add' | 'Show'): Promise<void> {
  const card = libraryCard(page, title);
  await card.hover();
  await card.getByRole('button', { name: new RegExp(`^${action} `) }).click();
}

/** Right-clicks a card and follows these entries of its menu and submenus. */
export async function chooseOnCard(page: Page, title: string, ...entries: string[]): Promise<void> {
  await libraryCard(page, title).click({ button: 'right' });
  for (const entry of entries) await page.getByRole('menu').getByText(entry, { exact: true }).click();
}

export async function selectCards(page: Page, ...titles: string[]): Promise<void> {
  for (const title of titles) await libraryCard(page, title).click({ modifiers: ['ControlOrMeta'] });
}

/** Drops files on the library, waits until all are imported, and shows the Media tab. */
export async function dropIntoLibrary(app: App, files: string[]): Promise<void> {
  await openTab(app.page, 'Media');
  await app.desktop.dropFiles(libraryPanel(app.page), files);
  await expect(app.page.getByText(`Imported ${files.length} file`).first()).toBeVisible();
}

/** Each text is one slide, with a line break between its lines. */
export function songOf(title: string, ...slides: string[]): SongData {
  return {
    id: `song_${title.replace(/\W+/g, '_')}`,
    title,
    slides: slides.map((text, index) => ({
      id: `slide-${index}`,
      lines: text.split('\n'),
      section: 'verse',
      sectionNumber: index + 1,
    })),
  };
}

/** Stores songs and decks, which the workspace lists once it is loaded again. */
export async function storeInLibrary(
  page: Page,
  songs: SongData[],
  decks: PlainTextSlideData[] = [],
): Promise<void> {
  const replies = await page.evaluate(
    ({ songs, decks }) =>
      Promise.all([window.songLibraryAPI.bulkUpsert(songs), window.slideLibraryAPI.bulkUpsert(decks)]),
    { songs, decks },
  );
  expect(replies).toMatchObject([{ ok: true }, { ok: true }]);
}

/** Stores songs and decks, and reloads the workspace so that it lists them. */
export async function fillLibrary(
  page: Page,
  songs: SongData[],
  decks?: PlainTextSlideData[],
): Promise<void> {
  await storeInLibrary(page, songs, decks);
  await page.reload();
  await page.locator('[data-app-root][aria-busy="false"]').waitFor();
}

export function storedSongs(page: Page): Promise<SongData[]> {
  return page.evaluate(async () => {
    const reply = await window.songLibraryAPI.getAll();
    if (!reply.ok) throw new Error(reply.error);
    return reply.songs;
  });
}

/** The notice on screen that holds this text. */
export function notice(page: Page, text: string): Locator {
  return page
    .locator('[role="status"], [role="alert"]')
    .filter({ has: page.getByRole('button', { name: 'Dismiss notification' }), hasText: text });
}

export async function pressOnNotice(
  page: Page,
  text: string,
  button: 'Undo' | 'Dismiss notification' | 'See it',
): Promise<void> {
  await notice(page, text).getByRole('button', { name: button }).click();
  await expect(notice(page, text)).toHaveCount(0);
}

/** Brings the open tab's only deleted item back. */
export async function restoreFromRecentlyDeleted(page: Page): Promise<void> {
  await libraryPanel(page).getByRole('button', { name: 'Recently Deleted (1)' }).click();

  const dialog = page.getByRole('dialog', { name: 'Recently Deleted' });
  await dialog.getByRole('button', { name: 'Restore' }).click();
  await expect(dialog).toContainText('Nothing here.');
  await dialog.getByRole('button', { name: 'Close modal' }).click();
  await expect(dialog).toHaveCount(0);
}

export function storedMedia(page: Page): Promise<MediaItem[]> {
  return page.evaluate(async () => {
    const items = await window.mediaAPI.listMedia();
    if (!Array.isArray(items)) throw new Error(items.error);
    return items;
  });
}
