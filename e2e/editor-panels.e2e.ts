/*
 * Works the preset editor through its toolbars, flyouts and side panels, and checks what is stored
 * and what the outputs show. A test stores a design and opens it with editDesign, changes it
 * through the controls, and in most cases goes through saveReopenAndPresent, which proves that the
 * change survives a reload before a verse is put on the outputs. Colours are then read at places
 * given as shares of the output's width and height, so those places depend on the node boxes
 * defined at the top.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator, Page } from '@playwright/test';
import type { PresetDocument } from '@shared/presets/document';
import type { PresetNode } from '@shared/presets/node';
import sharp from 'sharp';
import type { App } from './harness/App';
import { expect, test } from './harness/test';
import {
  boxOf,
  canvasNode,
  closePresetManager,
  editLook,
  middleOf,
  openPresetManager,
  saveAndClose,
  storedPresets,
} from './support/editor';
import { ALL_DISPLAYS, openOutputs, photograph, shownLayer } from './support/live';
import { importMedia, setService, skipSampleService } from './support/liveService';
import { expectSoundScreen } from './support/settings';
import { slideCard } from './support/timeline';

test.use({ setup: { displays: ALL_DISPLAYS } });
test.beforeEach(({ app }) => skipSampleService(app));

const LOOK = 'Evening';
const VERSE = 'The Lord is my shepherd';

/**
 * Its blue channel is 128, just enough for expectHue to read bare backdrop as "blue".
 */
const BACKDROP: PresetNode = {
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
 * The card covers 0.05 to 0.3 of the canvas both ways, which is 96 to 576 pixels across and 54 to
 * 324 down at 1920 by 1080. The colour probes below count on these edges.
 */
const CARD: PresetNode = {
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
const WORDS: PresetNode = {
  ...{ id: 'words', type: 'text', role: 'verse', x: 0.1, y: 0.35, width: 0.8, height: 0.3, zIndex: 200 },
  ...{ fontFamily: 'Lora', fontSize: 72, fill: '#FFFFFF', align: 'center', verticalAlign: 'middle' },
};

/**
 * Sits one step below the words in the stack, so the Layers panel lists it directly after them.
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

/**
 * Playwright applies `exact` to string names only, so a pattern still matches part of a name.
 */
const button = (within: Page | Locator, name: string | RegExp) =>
  within.getByRole('button', { name, exact: true });
const toolbar = (page: Page, kind: string) => page.getByRole('toolbar', { name: `${kind} toolbar` });
const flyout = (page: Page, name: string) => page.getByRole('dialog', { name, exact: true });
const wordsOn = (window: Page) => shownLayer(window).locator('[data-text-element]', { hasText: VERSE });

/** Stores a scripture design of these nodes, opens the outputs, and opens the design in the editor. */
async function editDesign(app: App, nodes: PresetNode[]) {
  // The livestream layout gets nodes with ids of their own, so the two layouts share nothing until
  // a test links or copies something.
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
  await app.page.evaluate((document) => window.appAPI.presets.save(document), design);

  // The outputs are opened before the editor, so the windows a test looks at later are already
  // there when the verse is presented.
  const [projector, stream] = await openOutputs(app, ['MAIN', 'STREAM']);
  await openPresetManager(app.page);
  await editLook(app.page, LOOK);
  return { projector, stream };
}

/** Saves, opens the design again for `inspect`, and then presents a verse in it. */
async function saveReopenAndPresent(page: Page, inspect: () => Promise<unknown>): Promise<void> {
  // `inspect` may select nodes and open panels but must not edit the design, since going back with
  // unsaved edits brings up a question that nothing here answers.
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
  // Any card will do, because the service has just been replaced by this single verse.
  await slideCard(page, /./).click();
}

async function openPanel(page: Page, name: string): Promise<Locator> {
  await button(page.getByRole('navigation', { name: 'Design tools' }), name).click();
  return page.getByRole('complementary', { name });
}

/**
 * Selecting the whole field first makes the typed text replace the old value, and Enter commits
 * it.
 */
async function typeInto(within: Locator, field: string, text: string): Promise<void> {
  await within.getByRole('textbox', { name: field, exact: true }).click();
  await within.page().keyboard.press('ControlOrMeta+a');
  await within.page().keyboard.type(text);
  await within.page().keyboard.press('Enter');
}

/** The strong channels of the colour that a window shows at a place, as in "red+green". */
function expectHue(window: Page, x: number, y: number) {
  // Hands back the poll itself, so the caller adds the matcher and awaits it, and each retry takes
  // a new photograph. A channel counts above 100: [0, 0, 128] gives "blue", and [0, 80, 0] gives
  // an empty string.
  return expect.poll(async () => {
    const color = (await photograph(window)).colorAt(x, y);
    return ['red', 'green', 'blue'].filter((_, channel) => (color[channel] ?? 0) > 100).join('+');
  });
}

function storedNodes(app: App): PresetNode[] {
  // Nodes come in stored order, not in stacking order. A missing design gives an empty list, so a
  // comparison fails with a readable difference instead of throwing.
  return storedPresets(app).find(({ name }) => name === LOOK)?.layouts?.verse?.mainNodes ?? [];
}

test('each kind of selection gets its own toolbar', async ({ app, page, media }) => {
  const src = await importMedia(page, await media.picture('red.jpg', { color: 'red' }));
  const videoSrc = await importMedia(page, await media.video('lime.mp4', { color: 'lime' }));
  // The photo spans 0.35 to 0.6 of the width and the clip 0.65 to 0.9, clear of each other and of
  // the words, so a click on one cannot land on another.
  const { projector } = await editDesign(app, [
    BACKDROP,
    CARD,
    WORDS,
    { ...CARD, id: 'photo', type: 'image', x: 0.35, zIndex: 1, src },
    { ...CARD, id: 'clip', type: 'video', x: 0.65, zIndex: 2, videoSrc },
  ]);

  // The node's name on the canvas, the toolbar it brings up, and a button on that toolbar. The
  // effect of each button is looked for at the end of the test.
  const kinds = [
    ['Bible verse', 'Text', 'Bold'],
    ['Rounded rect', 'Shape', 'Flip horizontal'],
    ['Image background', 'Image', 'Flip vertical'],
    ['Video background', 'Video', 'Disable loop'],
  ] as const;
  for (const [node, kind, control] of kinds) {
    await canvasNode(page, node).click();
    await button(toolbar(page, kind), control).click();
  }
  await expectSoundScreen(page, 'video toolbar');

  // The clip is still selected from the last turn of the loop, so a Shift click makes two.
  await canvasNode(page, 'Rounded rect').click({ modifiers: ['Shift'] });
  await expect(toolbar(page, 'Selection')).toContainText('2 selected');
  await button(page, 'Group').click();
  // This button can be found only if the grouping before it worked.
  await button(page, 'Ungroup').click();

  await canvasNode(page, 'Bible verse').click();
  await page.keyboard.press('ControlOrMeta+l');
  await button(toolbar(page, 'Locked element'), 'Unlock').click();

  await button(page, 'Canvas settings').click();
  await button(page, /^Toolbar position/).click();
  await button(page, 'Right').click();
  await button(page, 'Back to settings').click();
  await expect(button(page, /^Toolbar position/)).toBeFocused();
  await expect(toolbar(page, 'Text')).toHaveAttribute('aria-orientation', 'vertical');
  // The verse is still selected, and on the vertical toolbar the font size is reached through a
  // button and its flyout.
  await button(page, 'Font size').click();
  await typeInto(flyout(page, 'Font size'), 'Font size', '90');

  await saveReopenAndPresent(page, async () => {
    await canvasNode(page, 'Video background').click();
    // The label names what a press would do, so "Enable" means that the loop was saved as off.
    await expect(button(page, 'Enable loop')).toBeVisible();
  });

  // In stored order: backdrop, card, words, photo, clip and the credit added by editDesign.
  // Restacking or grouping must not have changed that order.
  expect(storedNodes(app)).toMatchObject([
    {},
    { scaleX: -1 },
    { fontSize: 90 },
    { scaleY: -1 },
    { autoLoop: false },
    {},
  ]);
  await expect(wordsOn(projector)).toHaveCSS('font-weight', '700');
  await expectHue(projector, 0.45, 0.15).toBe('red');
});

test('fills, a theme, a border, corners and text effects reach the projector', async ({ app, page }) => {
  const { projector } = await editDesign(app, [BACKDROP, CARD, WORDS]);
  // Fill, border and text bar colours use a dialog of the same name. A locator is looked up anew
  // at each use, so one constant serves for whichever is open.
  const picker = flyout(page, 'Color picker');

  await canvasNode(page, 'Rounded rect').click();
  await button(page, 'Fill').click();
  await typeInto(picker, 'Hex color', 'ff0000');
  await button(picker, 'Gradient').click();
  await button(picker, 'Side fade').click();
  await button(picker, 'Theme: Standard').click();
  await page.getByRole('option', { name: 'Youth Night' }).click();
  // The gradient keeps the red typed above at one end and takes this colour at the other, which
  // the two probes at height 0.22 tell apart.
  await button(picker, 'Select Neon Cyan').click();
  await expectSoundScreen(page, 'gradient picker');

  await button(page, 'Border').click();
  await page.getByRole('switch', { name: 'Border' }).click();
  await page.getByRole('slider', { name: 'Thickness' }).press('PageUp');
  await button(page, /^Border color/).click();
  await typeInto(picker, 'Hex color', '#ff0');

  await button(page, 'Rounded corners').click();
  // Unlinks the corners, so that the next value changes the top left one alone. The button is then
  // described as "Mixed" when the design is opened again.
  await page.getByRole('switch', { name: 'Same for all corners' }).click();
  await typeInto(flyout(page, 'Rounded corners'), 'Top left', '120');

  await canvasNode(page, 'Bible verse').click();
  await button(page, 'Effects').click();
  await button(page, 'Hard').click();
  await page.getByRole('switch', { name: 'Text bars' }).click();
  await button(page, 'Full width').click();
  await button(page, /^Text bar color/).click();
  await button(picker, 'Select Green').click();
  await page.keyboard.press('Escape');
  // Looked up within the text bar group, so that an opacity slider elsewhere on the page cannot
  // match.
  await page.getByRole('group', { name: 'Text bars' }).getByRole('slider', { name: 'Opacity' }).press('End');

  await saveReopenAndPresent(page, async () => {
    await canvasNode(page, 'Rounded rect').click();
    await expect(button(page, 'Rounded corners')).toHaveAccessibleDescription(/Mixed/);
    await button(page, 'Fill').click();
    await expect(button(picker, 'Theme: Youth Night')).toBeVisible();
  });

  await expect(wordsOn(projector)).toHaveCSS('text-shadow', 'rgba(0, 0, 0, 0.9) 3px 3px 0px');
  await expectHue(projector, 0.07, 0.22).toBe('red');
  await expectHue(projector, 0.28, 0.22).toBe('green+blue');
  // About 6 pixels below the card's top edge, and to the right of where the rounded corner ends,
  // so only the yellow border can be here.
  await expectHue(projector, 0.2, 0.056).toBe('red+green');
  // At 1920 by 1080 this is (105.6, 60.5), inside the card's box. A corner of radius 120 has its
  // centre at (216, 174), about 158 pixels away, so the point lies outside the curve and shows the
  // backdrop.
  await expectHue(projector, 0.055, 0.056).toBe('blue');
  // Close to the left end of the words' box, where the bar must reach because it was set to full
  // width.
  await expectHue(projector, 0.12, 0.5).toBe('green+blue');
});

test('a font chosen offline is drawn in the editor, on the projector and in the thumbnail', async ({
  app,
  page,
}) => {
  // Free text, which the thumbnail and the projector both show as it stands.
  const text = 'Evening Prayer & Praise';
  // The heading takes the top 0.13 of the slide, while the verse starts at 0.35. The top third
  // that sharedInk compares therefore holds this text and nothing else.
  const heading: PresetNode = {
    ...WORDS,
    id: 'heading',
    role: 'plain-text',
    text,
    y: 0,
    height: 144 / 1080,
    fontSize: 100,
  };
  // The family does not exist, so the first thumbnail is drawn in a fallback font and can serve as
  // the counterexample below.
  const { projector } = await editDesign(app, [BACKDROP, WORDS, { ...heading, fontFamily: 'Missing' }]);

  const thumbnail = join(app.dataFolder, 'presets', 'thumbnails', 'evening.jpg');
  await saveAndClose(page);
  await expect.poll(() => existsSync(thumbnail)).toBe(true);
  // Read into memory now, because the next save writes to the same path.
  const inFallbackFont = readFileSync(thumbnail);
  await editLook(page, LOOK);

  const asked: string[] = [];
  // Listening on the context catches requests from the projector as well as from the editor, and
  // it starts before the font is chosen.
  app.desktop.context.on('request', (request) => asked.push(request.url()));

  await canvasNode(page, 'Plain text').click();
  await button(page, 'Font: Missing').click();
  // Typed without clicking a field, so the font list has to take the keyboard as soon as it opens.
  await page.keyboard.type('montse');
  await page.keyboard.press('Enter');

  await saveReopenAndPresent(page, () =>
    expectDrawnIn(canvasNode(page, 'Plain text').locator('[data-text-content]'), /Montserrat/),
  );
  await expectDrawnIn(shownLayer(projector).locator('[data-text-content]', { hasText: text }), /Montserrat/);
  // Addresses under .localhost and those with other schemes are left out. What remains would be a
  // request to the network.
  expect(asked.filter((url) => /^https?:/.test(url) && !url.includes('.localhost'))).toEqual([]);

  // The thumbnail's letters lie on the projector's, as those of another font do not.
  await expect
    .poll(async () => sharedInk(readFileSync(thumbnail), await projector.screenshot()))
    .toBeGreaterThan(0.7);
  // Shows that the measure can tell fonts apart, without which a high share above would prove
  // little.
  expect(await sharedInk(inFallbackFont, await projector.screenshot())).toBeLessThan(0.4);
});

/** Of the light in the top third of two pictures of a slide, the share that falls on the same places. */
async function sharedInk(first: Buffer, second: Buffer): Promise<number> {
  // Both pictures are brought to 240 by 135, so that a thumbnail and a full screenshot can be
  // compared place by place. Green stands for the letters: white text has it in full, and the navy
  // backdrop has none.
  const inkOf = (picture: Buffer) =>
    sharp(picture)
      .resize(240, 135, { fit: 'fill' })
      .extract({ left: 0, top: 0, width: 240, height: 45 })
      .extractChannel('green')
      .raw()
      .toBuffer();
  const [a, b] = await Promise.all([inkOf(first), inkOf(second)]);
  // Adds up the smaller, or the larger, of the two values at each place. For [200, 0] and [100,
  // 50] the sums are 100 and 250, which gives a share of 0.4. Two dark pictures would give NaN,
  // which fails either comparison.
  const total = (pick: typeof Math.min) => a.reduce((sum, ink, place) => sum + pick(ink, b[place] ?? 0), 0);

  return total(Math.min) / total(Math.max);
}

/** Asks the browser which font really supplied the glyphs of the one element that matches. */
async function expectDrawnIn(text: Locator, font: RegExp): Promise<void> {
  const session = await text.page().context().newCDPSession(text.page());
  // The protocol's query runs outside Playwright, so a marker attribute leads it to the element
  // that the locator found.
  await text.first().evaluate((element) => element.setAttribute('data-font-probe', ''));

  // The lookup starts from a fresh document on each try, because node ids do not outlive a reload,
  // and the font may still be on its way.
  await expect(async () => {
    const { root } = await session.send('DOM.getDocument');
    await session.send('CSS.enable');
    const { nodeId } = await session.send('DOM.querySelector', {
      nodeId: root.nodeId,
      selector: '[data-font-probe]',
    });
    const { fonts } = await session.send('CSS.getPlatformFontsForNode', { nodeId });

    // The list must have exactly one entry, so a single character drawn from a fallback font fails
    // the check. A custom font is one that the page loaded, not one installed on the machine.
    expect(fonts).toMatchObject([{ familyName: expect.stringMatching(font), isCustomFont: true }]);
  }).toPass({ timeout: 15_000 });
}

test('a photo is uploaded, sized, replaced, brightened and reset', async ({ app, page, media }) => {
  // The first picture is twice as wide as high, which shows whether its shape is kept. The second
  // has a green of 80, below expectHue's threshold until the exposure is raised.
  const files = [
    await media.picture('first.jpg', { color: 'red', width: 800, height: 400 }),
    await media.picture('second.jpg', { color: '0x005000' }),
  ];
  const { projector } = await editDesign(app, [BACKDROP, { ...WORDS, y: 0.02, height: 0.1 }]);
  const photo = canvasNode(page, 'Image background');

  const backgrounds = await openPanel(page, 'Backgrounds');
  // The wait has to begin before the click, or the chooser could open unheard.
  const chooser = page.waitForEvent('filechooser');
  await button(backgrounds, 'Upload').click();
  await (await chooser).setFiles(files);
  await expect(button(backgrounds, /^Add .* to canvas/)).toHaveCount(2);
  await button(backgrounds, /^Add first/).click();

  await button(page, 'Position').click();
  await typeInto(flyout(page, 'Position'), 'Width', '1000');
  // Only the width was typed, and the height follows from the picture's ratio: 1000 × 400 / 800 =
  // 500.
  await expect.poll(() => boxOf(photo)).toMatchObject({ width: 1000, height: 500 });

  await button(page, 'Replace image').click();
  await button(flyout(page, 'Select Media'), /^second/).dblclick();

  await button(page, 'Adjust').click();
  await page.getByRole('slider', { name: 'Exposure' }).press('End');
  await button(page, 'Done').click();
  await expect(flyout(page, 'Adjust')).toHaveCount(0);

  await saveReopenAndPresent(page, () => expect(photo).toBeVisible());
  await expectHue(projector, 0.5, 0.5).toBe('green');

  await openPresetManager(page);
  await editLook(page, LOOK);
  await photo.click();
  await button(page, 'Adjust').click();
  await expect(page.getByRole('slider', { name: 'Exposure' })).toHaveValue('100');
  await button(page, 'Reset all').click();
  await button(page, 'Done').click();
  await saveAndClose(page);

  // The verse is still being presented, so saving the reset design must change the output without
  // another click on the slide.
  await expectHue(projector, 0.5, 0.5).toBe('');
  // The photo was added last and so ends the stored list. A reset removes the whole field and does
  // not leave neutral values behind.
  expect(storedNodes(app).at(-1)).not.toHaveProperty('adjust');

  await editLook(page, LOOK);
  await openPanel(page, 'Backgrounds');
  // This locator dates from before the editor was reopened, but it finds the new panel because it
  // is resolved at each use.
  await button(backgrounds, /^Add first/).hover();
  await button(backgrounds, /^Delete first/).click();
  await button(page, 'Delete').click();
  await expect(button(backgrounds, /^Add .* to canvas/)).toHaveAccessibleName(/second/);
  // The picture on the canvas is the second one, so deleting the first must leave it alone.
  await expect(photo).toHaveCount(1);
});

test('shapes and icons are added, recoloured and restacked, and a hidden verse box is made good', async ({
  app,
  page,
}) => {
  const { projector } = await editDesign(app, [{ ...WORDS, y: 0.02, height: 0.1 }]);

  const backgrounds = await openPanel(page, 'Backgrounds');
  await backgrounds.getByRole('tab', { name: 'Color' }).click();
  await button(backgrounds, 'Deep Blue').click();

  const shapes = await openPanel(page, 'Shapes');
  await shapes.getByRole('tab', { name: 'Icons' }).click();
  await button(shapes, 'Plus').click();
  await button(page, 'Edit color 1: #FFFFFF').click();
  await button(page, 'Select Red').click();
  // The icon is two straight lines, which a gradient must paint too.
  await button(page, 'Gradient').click();
  await button(page, 'Select Pink').click();
  await shapes.getByRole('tab', { name: 'Shapes' }).click();
  await button(shapes, 'Circle').click();

  const layers = await openPanel(page, 'Layers');
  const rows = layers.getByRole('listitem');
  const row = (name: string) => rows.filter({ hasText: name });
  // The list runs from the top of the stack to the bottom. The icon counts as an image, and the
  // chosen background colour is a rectangle beneath the rest.
  await expect(rows).toHaveText([/Circle/, /Image/, /Bible verse/, /Bible copyright/, /Rectangle/]);

  // Both places are measured before the press, since rows can shift while one is being dragged.
  // The pointer then moves in small steps, so that the list sees a drag and not one jump.
  const from = await middleOf(button(layers, 'Reorder Circle'));
  const to = await middleOf(row('Image'));
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(from.x, to.y, { steps: 6 });
  await page.mouse.up();
  await expect(rows).toHaveText([/Image/, /Circle/, /Bible verse/, /Bible copyright/, /Rectangle/]);

  // For a moment after a drop, the list takes a click for the end of the drag.
  await expect(async () => {
    await button(row('Circle'), 'Lock layer').click();
    await expect(toolbar(page, 'Locked element')).toBeVisible({ timeout: 1000 });
  }).toPass();
  await button(row('Bible verse'), 'Hide layer').click();
  await expect(page.getByRole('img', { name: "Won't show on the screen" })).toBeVisible();
  await expect(layers).toContainText("Verses won't show with this layout.");
  await expectSoundScreen(page, 'layers');
  // Adds a second verse box and leaves the hidden one as it is, which is why one "Show layer"
  // button is expected after reopening.
  await button(layers, 'Add').click();
  await expect(layers).not.toContainText("Verses won't show");
  // Moves the new box away from the middle, where the icon and the circle are probed below.
  await button(page, 'Align').click();
  await page.getByRole('menuitem', { name: 'Align top' }).click();

  await page.keyboard.press('Escape');
  await expect(layers).toHaveCount(0);

  await saveReopenAndPresent(page, async () => {
    await openPanel(page, 'Layers');
    await expect(button(row('Circle'), 'Unlock layer')).toBeVisible();
    await expect(button(layers, 'Show layer')).toHaveCount(1);
  });

  // A list with one entry also proves that the hidden box is not drawn.
  await expect(wordsOn(projector)).toHaveText([VERSE]);
  await expectHue(projector, 0.5, 0.47).toBe('red');
  // About 38 pixels right of the centre and 43 below it, which is between the arms of the plus and
  // so shows the white circle behind it.
  await expectHue(projector, 0.52, 0.54).toBe('red+green+blue');
  await expectHue(projector, 0.1, 0.8).toBe('blue');
});

test('the livestream layout repeats the background in a band', async ({ app, page }) => {
  const { stream } = await editDesign(app, [{ ...BACKDROP, fill: '#C00000' }, WORDS]);

  // Called again after reopening, because the editor has to be switched to the livestream layout
  // anew.
  async function openBandSettings() {
    await button(page, 'Online').click();
    await button(page, 'Canvas settings').click();
    await button(page, 'Livestream background').click();
  }

  await openBandSettings();
  await button(page, 'Copy main background').click();
  await page.getByRole('slider', { name: 'Band height' }).press('PageUp');
  await expectSoundScreen(page, 'band settings');

  await saveReopenAndPresent(page, async () => {
    await openBandSettings();
    await expect(page.getByRole('slider', { name: 'Band height' })).toHaveValue('40');
  });

  await expect(wordsOn(stream)).toHaveText(VERSE);
  // A band of 40 per cent at the bottom starts at 1 − 0.4 = 0.6, so 0.63 lies inside it and 0.57
  // above it.
  await expectHue(stream, 0.05, 0.63).toBe('red');
  await expectHue(stream, 0.05, 0.57).not.toBe('red');
});

test('a video is cropped from the side bar and adjusted, and the projector shows the crop', async ({
  app,
  page,
  media,
}) => {
  const videoSrc = await importMedia(page, await media.video('dim.mp4', { color: 'green' }));
  const clip: PresetNode = { id: 'clip', type: 'video', x: 0.2, y: 0.2, width: 0.6, height: 0.6, videoSrc };
  const { projector } = await editDesign(app, [clip, { ...WORDS, y: 0.02, height: 0.1 }]);
  const video = canvasNode(page, 'Video background').locator('video');

  await button(page, 'Canvas settings').click();
  await button(page, /^Toolbar position/).click();
  await button(page, 'Right').click();
  await canvasNode(page, 'Video background').click();

  await button(page, 'Crop').click();
  // Playback stops while the crop is being set and must resume by itself after Done.
  await expect(video).toHaveJSProperty('paused', true);
  await button(page, '1:1').click();
  await button(page, 'Done').click();
  await expect(video).toHaveJSProperty('paused', false);

  await button(page, 'Adjust').click();
  await page.getByRole('slider', { name: 'Exposure' }).press('End');
  // The adjusted still takes time to appear, so the label and the comparison wait for it.
  await expect(page.locator('[data-adjust-preview="ready"]')).toBeVisible();
  await expect(page.locator('[data-adjust-label]')).toHaveText('Video paused while you adjust');
  await button(page, 'Hold to see original').hover();
  // The original shows only while the button is held, so press and release are separate steps with
  // the check between them.
  await page.mouse.down();
  await expect(page.locator('[data-adjust-label]')).toHaveText('Original');
  await page.mouse.up();
  await button(page, 'Done').click();
  await expect(flyout(page, 'Adjust')).toHaveCount(0);

  // The canvas now plays a file other than the original, whose path is kept in `adjust.src` so
  // that the adjustment can be changed later.
  await saveReopenAndPresent(page, () => expect(video).not.toHaveAttribute('src', new RegExp(videoSrc)));
  expect(storedNodes(app)[0]).toMatchObject({ adjust: { src: videoSrc, exposure: 100 } });
  await expectHue(projector, 0.5, 0.5).toBe('green');
  // The clip was 1152 by 648 pixels. Cropped to a square about its centre it spans roughly 0.33 to
  // 0.67 of the width, so 0.25 is empty canvas now.
  await expectHue(projector, 0.25, 0.5).toBe('');
});

test('a half-typed size is kept, and layers are restacked by keyboard and brought over', async ({
  app,
  page,
}) => {
  await editDesign(app, [CARD, WORDS]);

  await canvasNode(page, 'Bible verse').click();
  // No Enter follows, so selecting another node has to commit the value by itself.
  await page.getByRole('textbox', { name: 'Font size' }).fill('90');
  await canvasNode(page, 'Rounded rect').click();

  const layers = await openPanel(page, 'Layers');
  const grip = button(layers, 'Reorder Rounded rect');
  async function carryUp(lastKey: string) {
    await grip.press('Space');
    // The card starts below the credit, so the first arrow takes it over that row and a further
    // one over the words. Repeating until the announcement names `words` also covers an arrow
    // pressed before the drag is ready.
    await expect(async () => {
      await page.keyboard.press('ArrowUp');
      await expect(page.getByRole('status').filter({ hasText: 'over droppable area words' })).toHaveCount(1, {
        timeout: 500,
      });
    }).toPass();
    await page.keyboard.press(lastKey);
    await expect(grip).not.toHaveAttribute('aria-pressed', 'true');
  }
  // Escape abandons the move, so the card must still be last, while Space drops it where it was
  // carried.
  await carryUp('Escape');
  await expect(layers.getByRole('listitem').last()).toContainText('Rounded rect');
  await carryUp('Space');
  await expect(layers.getByRole('listitem').first()).toContainText('Rounded rect');

  await button(page, 'Online').click();
  // From the livestream layout, a click on a row of the main layout brings that node over. The
  // link is also written to the stored main node, as the last check shows.
  await button(layers, /^Rounded rect/).click();
  await expect(layers.getByRole('listitem').first()).toContainText('Linked');

  await button(page, 'Canvas settings').click();
  await button(page, 'Livestream background').click();
  await button(page, 'Solid color').click();
  await button(page, 'Back to settings').click();
  await button(page, 'View').click();
  await page.getByRole('switch', { name: 'Safe area' }).click();
  await page.getByRole('switch', { name: 'Show grid' }).click();
  await page.getByRole('switch', { name: 'Preview a long verse' }).click();
  await saveAndClose(page);

  expect(storedNodes(app)).toMatchObject([{ linkId: expect.any(String) }, { fontSize: 90 }, {}]);
});
