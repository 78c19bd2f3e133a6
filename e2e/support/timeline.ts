import { expect, type Locator, type Page } from '@playwright/test';
import type { SongData } from '@shared/song/song';
import type {} from '@/stores/unifiedStore';
import type { App } from '../harness/App';
import { fillLibrary, libraryCard, openTab, searchTab } from './browser';
import { importMedia, skipSampleService } from './liveService';

/** Launches on an empty service, with these songs and media files in the library. */
export async function launchEmpty(app: App, songs: SongData[], files: string[] = []): Promise<Page> {
  skipSampleService(app);
  const page = await app.launch();

  for (const file of files) await importMedia(page, file);
  await fillLibrary(page, songs);
  return page;
}

/** Brings a card of the library into view. */
export async function findInLibrary(page: Page, tab: 'Bible' | 'Songs' | 'Media', title: string) {
  await (tab === 'Bible' ? searchTab(page, tab, title) : openTab(page, tab));
  return libraryCard(page, title);
}

export const timelinePanel = (page: Page) => page.getByRole('region', { name: 'Service', exact: true });

/** A slide's card by its title, reference or first words. Only cards near the view are mounted. */
export function slideCard(page: Page, name: string | RegExp): Locator {
  return timelinePanel(page).locator('[data-slide-card]').getByRole('button', { name }).first();
}

/** A group's cover in the strip, or any item's title line in the grid. */
export function itemHeader(page: Page, title: string | RegExp): Locator {
  const headers = timelinePanel(page).locator(':is([data-group-header], [data-row-header]) > button');
  return headers.and(page.getByRole('button', { name: title })).first();
}

/** What an item is selected and moved by, in either layout. */
export const itemHandle = (page: Page, title: string) =>
  itemHeader(page, title).or(slideCard(page, title)).first();

export const liveCard = (page: Page) => timelinePanel(page).locator('[aria-current]');

/** What the picture beside the pointer says about the drop. */
export const dropHint = (page: Page) => page.locator('[data-drop-verdict]');

export type Side = 'before' | 'on' | 'after';

/** Presses on a card, of the library or the service, and moves until the drag has begun. */
export async function pickUp(source: Locator): Promise<void> {
  const page = source.page();
  await source.hover();

  const box = await boxOf(source);
  await page.mouse.down();
  await page.mouse.move(box.x + box.width / 2 + 12, box.y + box.height / 2, { steps: 3 });
  await page.locator('body.dragging').waitFor();
}

/** Moves the drag onto a card or header, or to the gap before or after the item that it belongs to. */
export async function moveOver(target: Locator, side: Side = 'on'): Promise<void> {
  const page = target.page();
  const isGrid = await page.evaluate(() => __unifiedStore().settings.timeline.layout === 'grid');
  const { x, y, width, height } = await boxOf(side === 'on' ? target : target.locator('xpath=ancestor::li'));

  const along = (length: number) => ({ before: 2, on: length / 2, after: length - 2 })[side];
  await page.mouse.move(x + (isGrid ? width / 2 : along(width)), y + (isGrid ? along(height) : height / 2), {
    steps: 4,
  });
}

export async function letGo(page: Page): Promise<void> {
  await page.mouse.up();
  await page.locator('body:not(.dragging)').waitFor();

  // The drag library swallows clicks for a moment after a drop.
  await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 60)));
}

export async function dragTo(source: Locator, target: Locator, side: Side = 'on'): Promise<void> {
  await pickUp(source);
  await moveOver(target, side);
  await letGo(source.page());
}

/** Drags a card of the library to the empty end of the service, which must be in view. */
export async function dragToEnd(source: Locator): Promise<void> {
  const page = source.page();
  const { x, y, width, height } = await boxOf(timelinePanel(page));

  await pickUp(source);
  await page.mouse.move(x + width - 90, y + height - 90, { steps: 4 });
  await letGo(page);
}

export async function chooseFromMenu(card: Locator, entry: string | RegExp): Promise<void> {
  await card.click({ button: 'right' });
  await card.page().getByRole('menu').getByText(entry, { exact: true }).click();
}

/** The service as "Welcome | Psalm[Psalm 23:1, Psalm 23:2]"; a song shows only its title. */
export function expectService(page: Page, sketch: string): Promise<void> {
  return expect.poll(() => serviceSketch(page)).toBe(sketch);
}

export function expectLive(page: Page, name: string | RegExp): Promise<void> {
  return expect(liveCard(page)).toHaveAccessibleName(name);
}

export async function selectItems(page: Page, ...titles: string[]): Promise<void> {
  await page.evaluate(() => __unifiedStore().selection.clearSelection());
  for (const title of titles) await itemHandle(page, title).click({ modifiers: ['ControlOrMeta'] });
}

export async function typeGroupName(page: Page, name: string): Promise<void> {
  await expect(page.getByRole('textbox', { name: 'Group name' })).toBeFocused();
  await page.keyboard.type(name);
  await page.keyboard.press('Enter');
}

function serviceSketch(page: Page): Promise<string> {
  return page.evaluate(() => {
    const { timelineOrder, slides, groups } = __unifiedStore().timeline;
    const names = new Map([...slides].map(([id, slide]) => [id, slide.ref ?? slide.title]));

    return timelineOrder
      .map((id) => {
        const group = groups.get(id);
        if (!group || group.kind === 'SONG') return group?.title ?? names.get(id);
        return `${group.title}[${group.childIds.map((childId) => names.get(childId)).join(', ')}]`;
      })
      .join(' | ');
  });
}

/** Waits for the element to stop moving. */
async function boxOf(locator: Locator) {
  await (await locator.elementHandle())?.waitForElementState('stable');

  const box = await locator.boundingBox();
  if (!box) throw new Error(`${locator} is not shown`);
  return box;
}
