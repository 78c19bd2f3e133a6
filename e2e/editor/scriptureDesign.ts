/*
 * Supplies the scripture design and the steps that the editor tests share. A test passes nodes to
 * editDesign, which stores them and opens both the outputs and the editor; it then edits through
 * the panel, flyout and toolbar helpers and hands over to saveReopenAndPresent. Results are read
 * from the projector with expectHue or wordsOn, and from disk with storedNodes. The name LOOK and
 * the id "evening" tie these steps together and must stay the same throughout.
 */
import type { Locator, Page } from '@playwright/test';
import type { PresetDocument } from '@shared/presets/document';
import type { PresetNode } from '@shared/presets/node';
import type { App } from '../harness/App';
import { expect } from '../harness/test';
import { button } from '../support/button';
import {
  closePresetManager,
  editLook,
  openPresetManager,
  saveAndClose,
  storedPresets,
} from '../support/editor';
import { openOutputs, photograph, shownLayer } from '../support/live';
import { setService } from '../support/liveService';
import { slideCard } from '../support/timeline';

export const LOOK = 'Evening';
export const VERSE = 'The Lord is my shepherd';

export const BACKDROP: PresetNode = {
  id: 'backdrop',
  type: 'shape',
  x: 0,
  y: 0,
  width: 1,
  height: 1,
  zIndex: 0,
  fill: '#000080',
};
/**
 * Places and sizes are shares of the slide. On 1920 by 1080 the card runs from 96 to 576 across
 * and from 54 to 324 down. The gaps between the zIndex values leave room for a test to slip its
 * own nodes in between.
 */
export const CARD: PresetNode = {
  id: 'card',
  type: 'shape',
  x: 0.05,
  y: 0.05,
  width: 0.25,
  height: 0.25,
  zIndex: 100,
  fill: '#FFFFFF',
  cornerRadius: 8,
};
export const WORDS: PresetNode = {
  ...{ id: 'words', type: 'text', role: 'verse', x: 0.1, y: 0.35, width: 0.8, height: 0.3, zIndex: 200 },
  ...{ fontFamily: 'Lora', fontSize: 72, fill: '#FFFFFF', align: 'center', verticalAlign: 'middle' },
};

/**
 * Added by editDesign to the verse layout, which is why storedNodes returns one node more than the
 * test passed in.
 */
const CREDIT: PresetNode = {
  ...WORDS,
  id: 'credit',
  role: 'verse-copyright',
  y: 0.95,
  height: 0.04,
  zIndex: 199,
  fontSize: 20,
};

export const toolbar = (page: Page, kind: string) => page.getByRole('toolbar', { name: `${kind} toolbar` });
/**
 * The exact match keeps a short name such as "Position" from also finding a dialog whose longer
 * name contains it.
 */
export const flyout = (page: Page, name: string) => page.getByRole('dialog', { name, exact: true });
export const wordsOn = (window: Page) =>
  shownLayer(window).locator('[data-text-element]', { hasText: VERSE });

/** Stores a scripture design of these nodes, opens the outputs, and opens the design in the editor. */
export async function editDesign(app: App, nodes: PresetNode[]) {
  const layouts = {
    verse: { mainNodes: [...nodes, CREDIT] },
    'verse-livestream': {
      mainNodes: [
        { ...WORDS, id: 'stream-words', y: 0.8, height: 0.1 },
        { ...CREDIT, id: 'stream-credit' },
      ],
    },
  };
  const design: PresetDocument = {
    id: 'evening',
    name: LOOK,
    category: 'scripture',
    canvasBackground: '#000000',
    nodes,
    layouts,
  };
  // The design is passed as an argument because the function runs inside the page, where variables
  // of the test do not exist.
  await app.page.evaluate((document) => window.appAPI.presets.save(document), design);

  const [projector, stream] = await openOutputs(app, ['MAIN', 'STREAM']);
  await openPresetManager(app.page);
  await editLook(app.page, LOOK);
  return { projector, stream };
}

/** Saves, opens the design again for `inspect`, and then presents a verse in it. */
export async function saveReopenAndPresent(page: Page, inspect: () => Promise<unknown>): Promise<void> {
  await saveAndClose(page);
  await editLook(page, LOOK);
  await inspect();
  await button(page, 'Back to Preset Manager').click();
  await closePresetManager(page);

  const payload = {
    type: 'verse' as const,
    layout: 'verse',
    fields: [{ role: 'verse' as const, text: VERSE }],
  };
  await setService(
    page,
    [],
    [{ id: 'psalm', kind: 'verse', presetId: 'evening', layout: 'verse', content: VERSE, payload }],
  );
  // The service holds a single item, so a pattern that matches any text finds its card.
  await slideCard(page, /./).click();
}

export async function openPanel(page: Page, name: string): Promise<Locator> {
  await button(page.getByRole('navigation', { name: 'Design tools' }), name).click();
  return page.getByRole('complementary', { name });
}

export async function typeInto(within: Locator, field: string, text: string): Promise<void> {
  await within.getByRole('textbox', { name: field, exact: true }).click();
  // Selects the old value first so that typing replaces it; Enter then commits the new one.
  await within.page().keyboard.press('ControlOrMeta+a');
  await within.page().keyboard.type(text);
  await within.page().keyboard.press('Enter');
}

/** The strong channels of the colour that a window shows at a place, as in "red+green". */
export function expectHue(window: Page, x: number, y: number) {
  return expect.poll(async () => {
    const color = (await photograph(window)).colorAt(x, y);
    return ['red', 'green', 'blue'].filter((_, channel) => (color[channel] ?? 0) > 100).join('+');
  });
}

/**
 * Reads what has been saved, not what is open in the editor, so save first. Without a stored
 * design or verse layout the list is empty.
 */
export function storedNodes(app: App): PresetNode[] {
  return storedPresets(app).find(({ name }) => name === LOOK)?.layouts?.verse?.mainNodes ?? [];
}
