/*
 * Works the editor's canvas by mouse and keyboard, and the preset manager around it, as far as the
 * stored designs and the picture on an output. Most canvas tests store a small song design, open
 * it with editDesign and read boxes in canvas units, while drags are given in screen pixels. At a
 * zoom of 0.5 one pixel is two units, and the expected numbers rest on that. Gestures that belong
 * together must also undo together, so the order of undo and redo presses matters throughout.
 */
import type { Page } from '@playwright/test';
import type { PresetNode } from '@shared/presets/node';
import type { App } from './harness/App';
import { PROJECTOR } from './harness/displays';
import { expect, test } from './harness/test';
import {
  boxOf,
  canvasNode,
  canvasOf,
  chooseOnPreset,
  closePresetManager,
  createLook,
  dragBy,
  editLook,
  middleOf,
  openPresetManager,
  presetCard,
  presetEditor,
  presetManager,
  saveAndClose,
  storedPresets,
  whenEditorIsStill,
  zoomTo,
} from './support/editor';
import { photograph, shownLayer } from './support/live';
import {
  importMedia,
  lyricSlide,
  saveSongPreset,
  setService,
  skipSampleService,
} from './support/liveService';
import { connectScreen } from './support/screens';
import { chooseSettings, expectSoundScreen } from './support/settings';
import { slideCard } from './support/timeline';

test.beforeEach(({ app }) => skipSampleService(app));

/**
 * The words stay in the top 0.17 of the canvas and the credit starts at 0.9, which leaves the
 * middle free for gestures and colour probes.
 */
const WORDS: PresetNode = {
  ...{ id: 'words', type: 'text', role: 'song-lyrics', text: 'Amazing grace', zIndex: 200 },
  ...{ x: 0.1, y: 0.02, width: 0.8, height: 0.15, fontSize: 80, fill: '#FFFFFF' },
};
const CREDIT: PresetNode = {
  ...WORDS,
  id: 'credit',
  role: 'song-copyright',
  text: 'CCLI',
  y: 0.9,
  height: 0.08,
  fontSize: 24,
};

const handle = (page: Page, id: string) => page.locator(`[data-resize-handle="${id}"]`);
const nodeById = (page: Page, id: string) => canvasOf(page).locator(`[data-node-id="${id}"]`);
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** Stores a song design with these nodes behind its words, and opens it in the editor. */
async function editDesign(page: Page, ...behind: PresetNode[]): Promise<void> {
  // Nodes are stacked in the order they are passed, from 0 up, whatever zIndex they carried. The
  // words and the credit, at 200, stay above them.
  const nodes = [...behind.map((node, zIndex) => ({ ...node, zIndex })), WORDS, CREDIT];
  await page.evaluate(
    (nodes) =>
      window.appAPI.presets.save({
        id: 'look',
        name: 'Look',
        category: 'song',
        canvasBackground: '#000000',
        nodes,
      }),
    nodes,
  );
  await openPresetManager(page);
  await editLook(page, 'Look');
}

async function presentWith(app: App, presetId: string): Promise<Page> {
  const main = await connectScreen(app, PROJECTOR, 'Audience screen');
  await setService(app.page, [lyricSlide('Holy', presetId)]);
  await slideCard(app.page, 'Holy').click();
  // Waiting for the text on the visible layer keeps a later photograph from catching the screen
  // before the slide is up.
  await expect(shownLayer(main)).toContainText('Holy');
  return main;
}

test('a square is dragged and turned, each gesture undoes by itself, and the output matches the canvas', async ({
  app,
  page,
}) => {
  await openPresetManager(page);
  await createLook(page, 'Song lyrics');
  await zoomTo(page, 0.5);
  await page.keyboard.press('r');
  const square = canvasNode(page, 'Rectangle');
  // A new square of 200 lands in the middle: (1920 − 200) / 2 = 860 and (1080 − 200) / 2 = 440.
  expect(await boxOf(square)).toEqual({ x: 860, y: 440, width: 200, height: 200 });

  // With Control held, the square lands exactly where the pointer takes it: 300 pixels are 600
  // units, so x goes from 860 to 260, and y from 440 to 440 − 240 = 200.
  await dragBy(square, { x: -300, y: -120 }, { holding: 'Control' });
  expect(await boxOf(square)).toMatchObject({ x: 260, y: 200 });

  // From straight below the centre to 43 degrees round, which Shift pulls to 45.
  const [centre, grip] = [await middleOf(square), await middleOf(page.locator('[data-rotate-handle]'))];
  // The vertical distance is worked out so that the pointer ends 100 pixels below the centre,
  // however far the handle sits from the square. With 93 pixels to the left, the angle is atan(93
  // / 100), about 42.9 degrees.
  await dragBy(
    page.locator('[data-rotate-handle]'),
    { x: -93, y: centre.y + 100 - grip.y },
    { holding: 'Shift' },
  );
  await expect(square).toHaveAttribute('style', /rotate\(45deg\)/);
  await app.screenshot('editor-canvas');

  // The first undo takes back the turn and leaves the move, and the second takes back the move.
  await page.keyboard.press('Control+z');
  await expect(square).not.toHaveAttribute('style', /rotate/);
  expect(await boxOf(square)).toMatchObject({ x: 260, y: 200 });
  await page.keyboard.press('Control+z');
  expect(await boxOf(square)).toMatchObject({ x: 860, y: 440 });

  // A press that only selects keeps what can be redone.
  await canvasNode(page, 'Song words').click({ position: { x: 20, y: 20 } });
  await page.keyboard.press('Control+Shift+z');
  await page.keyboard.press('Control+Shift+z');
  await page.getByLabel('Preset name').fill('Diamond');
  await saveAndClose(page);
  await expect(presetCard(page, 'Diamond')).toBeVisible();

  // After a restart, the design can come only from what was stored.
  await app.relaunch();
  const output = await presentWith(app, storedPresets(app)[0]?.id ?? '');
  const { colorAt } = await photograph(output);
  // The square's centre is (360, 300) and half its diagonal is about 141, so turned by 45 degrees
  // its top point is near y = 159 and 175 lies inside.
  expect(colorAt(360 / 1920, 175 / 1080), 'its top point').toEqual([255, 255, 255]);
  // This point is 90 left of the centre and 90 above it. The sum of 180 exceeds 141, so the turned
  // square no longer covers it.
  expect(colorAt(270 / 1920, 210 / 1080), 'where its corner was').toEqual([0, 0, 0]);
});

test('text is typed, scaled, nudged, copied and pasted', async ({ page }) => {
  await editDesign(page);
  await zoomTo(page, 0.5);
  await page.keyboard.press('t');
  const text = canvasNode(page, 'Plain text');
  await text.dblclick();
  await page.keyboard.type('Welcome to our church');
  await page.keyboard.press('Escape');
  await expect(text).toHaveText('Welcome to our church');

  await dragBy(handle(page, 'se'), { x: 200, y: 20 }, { holding: 'Control' });
  // The drag of 200 pixels adds 400 units to a width of 800, which is a factor of 1.5, and the
  // font size grows by the same factor, from 48 to 72.
  await expect(text.locator('[data-text-element]')).toHaveCSS('font-size', '72px');
  const scaled = await boxOf(text);
  expect(scaled).toMatchObject({ x: 560, width: 1200 });

  // On a clock that stands still the presses are quick however busy the machine is.
  await page.clock.setFixedTime(Date.now());
  for (let press = 0; press < 10; press++) await page.keyboard.press('ArrowRight');
  // Ten presses of one unit each, from 560 to 570. Being quick, they count as one step, so a
  // single undo takes them all back.
  expect((await boxOf(text)).x).toBe(570);
  await page.keyboard.press('Control+z');
  expect(await boxOf(text)).toEqual(scaled);

  await page.evaluate(() => navigator.clipboard.writeText('From the notice sheet'));
  await page.keyboard.press('Control+v');
  await expect(text.last()).toHaveText('From the notice sheet');

  await page.keyboard.press('Control+z');
  await page.keyboard.press('Control+c');
  // Copying a node empties the system clipboard, so the next paste inserts the node and not the
  // notice text from before. The test waits for this before it pastes.
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe('');
  await page.keyboard.press('Control+v');
  await expect(text).toHaveText(['Welcome to our church', 'Welcome to our church']);
  // A pasted node is set off by 20 units both ways, so that it does not hide the one it came from.
  expect(await boxOf(text.last())).toMatchObject({ x: scaled.x + 20, y: scaled.y + 20 });
});

test('leaving asks only after an edit, and a design that breaks the rules is not saved', async ({
  app,
  page,
}) => {
  const question = page.getByRole('dialog', { name: 'Discard your changes?' });
  await openPresetManager(page);
  await createLook(page, 'Bible verse');
  // Nothing was edited, so this leads straight to the manager. The new design is not kept either,
  // as the single stored design below confirms.
  await button(page, 'Back to Preset Manager').click();
  await expect(presetManager(page).getByText('3 presets')).toBeVisible();
  await closePresetManager(page);

  await editDesign(page);
  const stored = storedPresets(app);
  expect(stored).toHaveLength(1);

  await nodeById(page, 'credit').click();
  // Deleting and cutting are both refused for the credit, so the two nodes remain.
  for (const keys of ['Delete', 'Control+x']) await page.keyboard.press(keys);
  await expect(page.getByText('Copyright nodes cannot be deleted')).toBeVisible();
  await expect(canvasNode(page)).toHaveCount(2);

  await canvasNode(page, 'Song words').click({ button: 'right' });
  await app.screenshot('editor-menu');
  // The copy keeps the role of the song words. The canvas allows that, but saving refuses two
  // nodes with the same role in one layout.
  await page.getByRole('menuitem', { name: 'Duplicate' }).click();
  await page.keyboard.press('Control+s');
  await expect(page.getByText('Layout "lyrics" has duplicate roles: song-lyrics.')).toBeVisible();

  await button(page, 'Back to Preset Manager').click();
  await button(page, 'Keep editing').click();
  await expect(question).toHaveCount(0);
  await expect(canvasNode(page)).toHaveCount(3);

  // Closing the window has to ask the same question as the back button.
  await app.desktop.close(page);
  await expect(question).toBeVisible();
  await button(page, 'Discard changes').click();
  // The stored designs are read only after the program has ended, so a late write would still be
  // noticed.
  await app.ended();
  expect(storedPresets(app)).toEqual(stored);
});

test('a photo is trimmed and cropped without stretching, and the output shows that crop', async ({
  app,
  page,
  media,
}) => {
  const halves = await media.ffmpeg('halves.png', [
    ...[
      '-f',
      'lavfi',
      '-i',
      'color=red:size=800x400,drawbox=x=400:w=400:h=400:color=blue:t=fill',
      '-frames:v',
      '1',
    ],
  ]);
  const src = await importMedia(page, halves);
  // The box is 960 by 480 units, the same 2:1 shape as the picture, so at first nothing is cut
  // off.
  await editDesign(page, {
    id: 'photo',
    type: 'image',
    src,
    fit: 'cover',
    x: 0.25,
    y: 0.3,
    width: 0.5,
    height: 480 / 1080,
  });
  await zoomTo(page, 0.5);
  const photo = canvasNode(page, 'Image background');
  // The layout width is not affected by the zoom's transform, so it can be compared with canvas
  // units.
  const pictureWidth = () => photo.locator('img').evaluate((picture: HTMLElement) => picture.offsetWidth);

  await photo.click();
  // Pulling the edge in by 200 units trims the box to 760, while the picture behind it keeps its
  // 960 and is not squeezed.
  await dragBy(handle(page, 'e'), { x: -100, y: 0 }, { holding: 'Control' });
  expect(await boxOf(photo)).toMatchObject({ x: 480, width: 760, height: 480 });
  expect(await pictureWidth()).toBe(960);
  await page.keyboard.press('Control+z');

  await photo.dblclick();
  await page.getByRole('toolbar', { name: 'Crop' }).getByRole('button', { name: '1:1' }).click();
  // The square crop is 480 wide, so the picture can slide by at most 240 units. The drag asks for
  // 400 and must stop at the picture's edge, with the blue half filling the box.
  await dragBy(photo, { x: -200, y: 0 });
  await app.screenshot('editor-crop');
  await page.keyboard.press('Enter');
  expect(await boxOf(photo)).toMatchObject({ x: 720, width: 480, height: 480 });

  await page.keyboard.press('Control+z');
  // The ratio and the shift inside the crop are one step in the history. The trim was undone
  // before, so nothing is left to undo.
  expect((await boxOf(photo)).width).toBe(960);
  await expect(presetEditor(page).getByRole('button', { name: 'Nothing to undo' })).toBeVisible();
  await page.keyboard.press('Control+y');
  await saveAndClose(page);
  await closePresetManager(page);

  const { colorAt } = await photograph(await presentWith(app, 'look'));
  // Just inside the box's left edge at 720, where red would show if the picture had not slid all
  // the way.
  expect(colorAt(740 / 1920, 0.5)[2], 'the blue half fills the box').toBeGreaterThan(240);
  expect(colorAt(700 / 1920, 0.5)).toEqual([0, 0, 0]);
});

test('nodes are swept up, grouped, snapped, copied with Alt and scaled together', async ({ app, page }) => {
  const square = { type: 'shape', y: 0.4, width: 0.1, height: 0.2 } as const;
  await editDesign(
    page,
    { ...square, id: 'red', x: 0.1, fill: '#C00000' },
    { ...square, id: 'blue', x: 0.3, fill: '#0000C0' },
  );
  await zoomTo(page, 0.5);
  const [red, blue] = [nodeById(page, 'red'), nodeById(page, 'blue')];

  // Sweeps from the middle of the canvas, (960, 540), to (240, 580). The red square spans 192 to
  // 384, so it is only partly covered, and being touched must be enough to select it.
  await dragBy(canvasOf(page), { x: -360, y: 20 });
  await page.keyboard.press('Control+g');
  // Clears the selection, so that the next drag shows the group moving when just one member is
  // held.
  await page.keyboard.press('Escape');

  // Three screen pixels short of the canvas's centre line.
  await dragBy(red, { x: 237, y: 0 }, { holding: 'Alt' });
  // The group spans 192 to 768 with its centre at 480. The drag of 474 units brings that to 954,
  // and snapping adds the last 6, so both squares move by 480.
  expect([(await boxOf(red)).x, (await boxOf(blue)).x]).toEqual([672, 1056]);
  // The nodes that kept their ids have moved, so the copies made by Alt are the ones left at the
  // old places.
  await expect(canvasNode(page, 'Rectangle')).toHaveCount(4);
  await page.keyboard.press('Control+z');
  await expect(canvasNode(page, 'Rectangle')).toHaveCount(2);

  await dragBy(handle(page, 'se'), { x: 144, y: 0 }, { holding: 'Control' });
  // The group grows from 576 to 864 wide, by 1.5, about its top left corner. The blue square
  // therefore starts at 192 + 384 × 1.5 = 768, and its 192 by 216 become 288 by 324.
  expect(await boxOf(blue)).toEqual({ x: 768, y: 432, width: 288, height: 324 });

  const before = await middleOf(canvasOf(page));
  await page.keyboard.down('Space');
  await dragBy(canvasOf(page), { x: 80, y: -40 });
  await page.keyboard.up('Space');
  // Panning is measured in screen pixels, so the canvas moves by just what the pointer did. The
  // selection has to survive the press on the canvas.
  expect(await middleOf(canvasOf(page))).toEqual({ x: before.x + 80, y: before.y - 40 });
  await expect(blue).toHaveAttribute('aria-selected', 'true');

  await page.keyboard.press("Control+'");
  // Moves the group 340 units to the left from x = 192, so it sticks out beyond the canvas and the
  // overflow preview appears.
  await dragBy(red, { x: -170, y: 0 });
  await app.screenshot('editor-guides');
  await expect(page.getByTestId('editor-overflow-preview')).toBeAttached();
});

test('a box linked into the livestream twin follows a change of size', async ({ app, page }) => {
  await editDesign(page, {
    id: 'plate',
    type: 'shape',
    fill: '#0000C0',
    x: 0.4,
    y: 0.4,
    width: 0.2,
    height: 0.2,
  });
  await button(page, 'Online').click();
  await button(page, 'Layers').click();
  await page.getByRole('button', { name: /Rectangle From: Lyrics$/ }).click();
  await expect(page.getByRole('img', { name: /^Linked with Lyrics/ })).toBeVisible();
  await app.screenshot('editor-online');
  await button(page, 'Layers').click();

  await button(page, 'Screen').click();
  await nodeById(page, 'plate').click();
  await dragBy(handle(page, 'e'), { x: 120, y: 0 });
  // No zoom was set here, so the new width depends on how the editor fits its window. The test
  // reads it and compares the twin with it, after making sure that it grew from 384.
  const { width } = await boxOf(nodeById(page, 'plate'));
  expect(width).toBeGreaterThan(500);

  await button(page, 'Online').click();
  // The twin has rectangles of its own, for its band.
  const linkedCopy = canvasNode(page, 'Rectangle').and(page.locator('[data-node-id^="node-"]'));
  expect((await boxOf(linkedCopy)).width).toBe(width);
});

test('the lower-third guide lies two thirds down a canvas of any size', async ({ page }) => {
  const design = {
    id: 'small',
    name: 'Small',
    nodes: [WORDS, CREDIT],
    canvasSize: { width: 1280, height: 720 },
  };
  await page.evaluate((design) => window.appAPI.presets.save({ ...design, category: 'song' }), design);
  await openPresetManager(page);
  await editLook(page, 'Small');
  await button(page, 'Online').click();

  const [canvas, guide] = [
    await canvasOf(page).boundingBox(),
    await page.getByTestId('lower-third-guide').boundingBox(),
  ];
  // Both boxes are in screen pixels, so the zoom cancels out: a guide 240 below the top of a
  // canvas 360 high gives 2 / 3. A missing box makes the value null, which fails the match.
  expect(canvas && guide && (guide.y - canvas.y) / canvas.height).toBeCloseTo(2 / 3);
});

test("a theme's node has no handles and no menu, and stays out of groups", async ({ app, page }) => {
  // Apart from its id, this is a shape like those in the other tests.
  await editDesign(page, {
    id: 'theme-band',
    type: 'shape',
    fill: '#0000C0',
    x: 0,
    y: 0.4,
    width: 1,
    height: 0.2,
  });
  const band = nodeById(page, 'theme-band');

  await band.click();
  await page.keyboard.press('Control+l');
  await band.click({ button: 'right' });
  await app.screenshot('editor-theme-node');
  await expect(band.getByTitle('Theme Layout Element (Locked)')).toBeVisible();
  // One count covers the menu and the handles together. It comes after the lock mark is visible,
  // when the click has already taken effect.
  await expect(page.getByRole('menu').or(handle(page, 'se'))).toHaveCount(0);

  await nodeById(page, 'words').click({ modifiers: ['Shift'] });
  await page.keyboard.press('Control+g');
  await expect(page.getByText('Theme objects cannot be grouped')).toBeVisible();
});

// Both colours are pure white, so there is no contrast until a bar is put between the words and
// the photo.
test('white words on a white photo are flagged, and a fix clears the flag', async ({ page, media }) => {
  const src = await importMedia(page, await media.picture('snow.png', { color: 'white' }));
  await editDesign(page, { id: 'snow', type: 'image', src, x: 0, y: 0, width: 1, height: 1 });

  await canvasNode(page, 'Song words').click();
  await button(page, 'Hard to read').click();
  await button(page, 'Add text bar').click();
  await expect(button(page, 'Hard to read')).toHaveCount(0);
});

test("a video's replacement is what the design saves", async ({ app, page, media }) => {
  const first = await importMedia(page, await media.video('first.mp4', { color: 'red' }));
  const second = await importMedia(page, await media.video('second.mp4', { color: 'blue' }));
  // The files were imported behind the store's back, so it reads the library again and the
  // replacement dialog can list them.
  await page.evaluate(() => __unifiedStore().media.loadFromDisk());
  await editDesign(page, { id: 'loop', type: 'video', videoSrc: first, x: 0, y: 0, width: 1, height: 1 });
  await expect(nodeById(page, 'loop').locator('video')).toHaveJSProperty('paused', false);

  await nodeById(page, 'loop').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Replace media…' }).click();
  await page.getByRole('dialog').last().getByRole('button', { name: 'second' }).first().dblclick();
  await expect(nodeById(page, 'loop').locator('video')).toHaveAttribute('src', new RegExp(second));
  await saveAndClose(page);

  // The new file's path is stored along with a poster image held as a data URL.
  expect(storedPresets(app)[0]?.nodes[0]).toMatchObject({
    videoSrc: second,
    poster: expect.stringMatching(/^data:/),
  });
});

test('presets are renamed, duplicated, made the default and deleted', async ({ app, page }) => {
  await saveSongPreset(page, 'Ember', { fill: '#7A2410' });
  await saveSongPreset(page, 'Harbour', { fill: '#10407A' });
  await openPresetManager(page);

  await chooseOnPreset(page, 'Ember', 'Rename');
  await expect(page.getByLabel('Preset name')).toBeFocused();
  // Escape must drop this name, so the card is still found as "Ember" afterwards.
  await page.keyboard.type('Never mind');
  await page.keyboard.press('Escape');
  await presetCard(page, 'Ember').getByRole('heading').dblclick();
  // The spaces around the name are trimmed, as the later lookups and the final list expect plain
  // "Advent".
  await page.getByLabel('Preset name').fill(' Advent ');
  await page.keyboard.press('Enter');

  for (const name of ['Advent', 'Harbour']) await chooseOnPreset(page, name, 'Duplicate');
  await chooseOnPreset(page, 'Advent Copy', 'Set as default for songs');
  await expect(presetCard(page, 'Advent Copy')).toContainText('Default for songs');

  // Three of the four cards are selected, and "Advent Copy" is left out to be the one that
  // survives.
  for (const name of ['Advent', 'Harbour', 'Harbour Copy'])
    await presetCard(page, name).click({ modifiers: ['Control'] });
  await app.screenshot('preset-selection');

  // Dragging one of the selected cards carries them all.
  await presetCard(page, 'Advent').hover();
  await page.mouse.down();
  await presetCard(page, 'Advent Copy').hover();
  // A card the pointer never touched turns pale, which shows that the drag carries the whole
  // selection.
  await expect(presetCard(page, 'Harbour')).toHaveCSS('opacity', '0.5');
  await page.mouse.up();
  await expect(presetCard(page, 'Harbour')).toHaveCSS('opacity', '1');

  // The menu counts the selection, so the command given on one card deletes all three.
  await chooseOnPreset(page, 'Advent', 'Delete 3');
  await page
    .getByRole('dialog', { name: 'Delete 3 presets?' })
    .getByRole('button', { name: 'Delete' })
    .click();
  await expect(page.getByText('Deleted 3 presets')).toBeVisible();

  // A restart brings a new window, so from here on `app.page` has to be used and not the old
  // `page`.
  await openPresetManager(await app.relaunch());
  await expect(presetCard(app.page, 'Advent Copy')).toContainText('Default for songs');
  expect(storedPresets(app).map(({ name }) => name)).toEqual(['Advent Copy']);
});

test('a preset whose picture has left the library says so on its card', async ({ app, page, media }) => {
  const src = await importMedia(page, await media.picture('hills.png', { color: 'green' }));
  await page.evaluate(() => __unifiedStore().media.loadFromDisk());
  await editDesign(page, { id: 'hills', type: 'image', src, x: 0, y: 0, width: 1, height: 1 });
  await saveAndClose(page);
  // The picture is seen first, so the later notice comes from its removal and not from a thumbnail
  // that was slow to load.
  await expect(presetCard(page, 'Look').getByRole('img', { name: 'Look' })).toBeVisible();
  await expect(presetCard(page, 'Look')).not.toContainText('Media missing');

  await page.evaluate(() => {
    const { items, removeMultipleMedia } = __unifiedStore().media;
    removeMultipleMedia(items.map(({ id }) => id));
  });
  await expect(presetCard(page, 'Look')).toContainText('Media missing');
  await app.screenshot('preset-media-missing');
});

// The loop runs while the file is loaded and registers a separate test for each theme.
for (const theme of ['Dark', 'Light']) {
  test(`the manager and the editor are sound in the ${theme} theme`, async ({ app, page }) => {
    await saveSongPreset(page, 'Harbour', { fill: '#10407A' });
    await chooseSettings(page, theme);
    await openPresetManager(page);
    await expect(presetCard(page, 'Harbour').getByRole('img', { name: 'Harbour' })).toBeVisible();
    // The menu is left open on purpose, so the screenshot and the check of the screen include it.
    await button(page, 'Create').click();
    await app.screenshot(`preset-manager-${theme}`);
    await expectSoundScreen(page, 'the preset manager');

    await page.getByRole('menuitem', { name: 'Starter layouts' }).click();
    await app.screenshot(`preset-category-${theme}`);
    await page.getByRole('button', { name: 'Bible verse layout' }).click();
    await whenEditorIsStill(page);
    await canvasNode(page, 'Bible verse').click();
    await app.screenshot(`editor-${theme}`);
    await expectSoundScreen(page, 'the editor');

    await page.setViewportSize({ width: 1024, height: 640 });
    // A ratio of 1 means that the whole canvas is still in view in the smaller window, with no
    // part pushed off.
    await expect(canvasOf(page)).toBeInViewport({ ratio: 1 });
    await app.screenshot(`editor-small-${theme}`);
    await expectSoundScreen(page, 'the editor in the smallest window');
  });
}

test('every kind of new preset can be saved as it starts', async ({ app, page }) => {
  await openPresetManager(page);

  // The designs are saved without an edit, so the starting nodes of each kind must already meet
  // the rules for saving.
  for (const entry of ['Song lyrics', 'Bible verse', 'Sermon slide', 'Confidence screen'] as const) {
    await createLook(page, entry);
    await saveAndClose(page);
  }

  const categories = storedPresets(app).map(({ category }) => category);
  // Sorted by name, so the result does not depend on the order in which the presets are stored.
  expect(categories.sort()).toEqual(['confidence', 'scripture', 'slide', 'song']);
});
