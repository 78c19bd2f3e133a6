/*
 * Drives the preset manager and the preset editor by their accessible names, and reads the results
 * from the drawn canvas or from the preset files on disk. Creating or editing a look starts in an
 * open manager and returns once the editor has taken its place, so canvas helpers can follow
 * directly. The pointer helpers work in screen pixels, whereas a node's box is read in canvas
 * pixels, so the two agree only at a scale of 1.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, type Locator, type Page } from '@playwright/test';
import type { PresetDocument } from '@shared/presets/document';
import type { Box, Point } from '@shared/presets/node';
import type { App } from '../harness/App';

export const presetManager = (page: Page) => page.getByRole('dialog', { name: 'Preset manager' });
export const presetEditor = (page: Page) => page.getByRole('dialog', { name: 'Preset editor' });
/**
 * The exact match matters, since a plain name also matches inside longer ones: "Hymn" would find
 * "Hymn 2" as well.
 */
export const presetCard = (page: Page, name: string) =>
  presetManager(page).getByRole('group', { name, exact: true });
export const canvasOf = (page: Page) => page.locator('[data-canvas-slide]');

/** By the name that the layers list gives it, such as "Rectangle" or "Song words". */
export const canvasNode = (page: Page, name?: string) =>
  canvasOf(page).locator(name ? `[role="option"][aria-roledescription="${name}"]` : '[role="option"]');

export async function openPresetManager(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Manage Presets' }).click();
  await expect(presetManager(page)).toBeVisible();
}

/**
 * Focus on the canvas shows that the editor takes keys. The dialog's own animations must end too,
 * because a position measured while it still moves would send the mouse to the wrong place.
 */
export async function whenEditorIsStill(page: Page): Promise<void> {
  await expect(presetManager(page)).toHaveCount(0);
  await expect(canvasOf(page)).toBeFocused();
  await presetEditor(page).evaluate((dialog) =>
    Promise.all(dialog.getAnimations().map(({ finished }) => finished)),
  );
}

/** From the open manager. */
export async function createLook(
  page: Page,
  entry: 'Song lyrics' | 'Bible verse' | 'Sermon slide' | 'Confidence screen',
): Promise<void> {
  await presetManager(page).getByRole('button', { name: 'Create New Look' }).click();
  await page.getByRole('menuitem', { name: entry }).click();
  await whenEditorIsStill(page);
}

/** From the open manager. */
export async function editLook(page: Page, name: string): Promise<void> {
  await presetCard(page, name)
    .getByRole('button', { name: `Edit ${name}` })
    .click();
  await whenEditorIsStill(page);
}

export async function chooseOnPreset(page: Page, name: string, action: string): Promise<void> {
  await presetCard(page, name).click({ button: 'right' });
  await page.getByRole('menuitem', { name: action }).click();
}

/** Ends in the manager. */
export async function saveAndClose(page: Page): Promise<void> {
  await presetEditor(page).getByRole('button', { name: 'Save and close' }).click();
  await expect(presetEditor(page)).toHaveCount(0);
}

export async function closePresetManager(page: Page): Promise<void> {
  await presetManager(page).getByRole('button', { name: 'Close' }).click();
  await expect(presetManager(page)).toHaveCount(0);
}

/** The preset files, less the stage designs that every library starts with. */
export function storedPresets({ dataFolder }: App): PresetDocument[] {
  // Read at the moment of the call, without waiting, so a test that has just saved may have to
  // poll.
  const folder = join(dataFolder, 'presets');

  return readdirSync(folder)
    .filter((name) => name.endsWith('.json'))
    .map((name) => JSON.parse(readFileSync(join(folder, name), 'utf8')))
    .filter(({ id }) => !id.startsWith('default-'));
}

/** Into the field that has the focus. */
export function pasteText(page: Page, text: string): Promise<void> {
  return page.evaluate((text) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', text);
    // A dispatched event makes the browser insert nothing by itself, so text arrives only through
    // the page's own paste handling. It bubbles so that handlers on ancestors of the focused field
    // get it too.
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    document.activeElement?.dispatchEvent(event);
  }, text);
}

/** A drawn node's box, in canvas pixels. */
export function boxOf(node: Locator): Promise<Box> {
  return node.evaluate(({ style }: HTMLElement) => ({
    x: Number.parseFloat(style.left),
    y: Number.parseFloat(style.top),
    width: Number.parseFloat(style.width),
    height: Number.parseFloat(style.height),
  }));
}

export async function middleOf(element: Locator): Promise<Point> {
  // Measured after zoom and other transforms, in the viewport coordinates that the mouse takes.
  return element.evaluate((shown) => {
    const { x, y, width, height } = shown.getBoundingClientRect();
    return { x: x + width / 2, y: y + height / 2 };
  });
}

/** Drags from the middle of an element by screen pixels. `holding` is a key that goes down once the drag is under way. */
export async function dragBy(element: Locator, by: Point, { holding = '', steps = 4 } = {}): Promise<void> {
  const { mouse, keyboard } = element.page();
  // Measured once, before the press, since the element may move along with the drag. From a middle
  // of (400, 300), a drag by (40, -20) ends at (440, 280).
  const from = await middleOf(element);

  await mouse.move(from.x, from.y);
  await mouse.down();
  if (holding) await keyboard.down(holding);
  await mouse.move(from.x + by.x, from.y + by.y, { steps });
  await mouse.up();
  // Released only after the mouse button, so that the drop still happens with the key held.
  if (holding) await keyboard.up(holding);
}

/** With Ctrl and the wheel, over the middle of the canvas. */
export async function zoomTo(page: Page, scale: number): Promise<void> {
  // The canvas is 1920 wide at scale 1, so a style width of 960px gives 0.5.
  const currentScale = () => canvasOf(page).evaluate(({ style }) => Number.parseFloat(style.width) / 1920);
  const middle = await middleOf(canvasOf(page));

  await page.mouse.move(middle.x, middle.y);
  await page.keyboard.down('Control');
  // Equal turns of the wheel multiply the scale by equal factors, hence the logarithm. Going from
  // 0.5 to 1 gives ln(0.5) / 0.0015, about -462, and a negative turn zooms in.
  await page.mouse.wheel(0, Math.log((await currentScale()) / scale) / 0.0015);
  await page.keyboard.up('Control');
  await expect.poll(currentScale).toBeCloseTo(scale, 3);
}
