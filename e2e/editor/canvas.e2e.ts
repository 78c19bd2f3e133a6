/*
 * These tests drive the preset editor's canvas with real pointer and key input, then check node
 * geometry, undo history and, in two tests, the pixels of the presented output. Positions are in
 * canvas pixels, 1920 by 1080 unless a design sets another size, while drags are in screen pixels.
 * Tests that check exact distances first zoom to 0.5, so a drag counts double on the canvas.
 * Within a test the steps build on one another: an undo often restores the state that the next
 * measurement starts from.
 */
import { expect, test } from '../harness/test';
import { button } from '../support/button';
import {
  boxOf,
  canvasNode,
  canvasOf,
  closePresetManager,
  createLook,
  dragBy,
  editLook,
  middleOf,
  openPresetManager,
  presetCard,
  presetEditor,
  saveAndClose,
  storedPresets,
  zoomTo,
} from '../support/editor';
import { photograph } from '../support/live';
import { importMedia, skipSampleService } from '../support/liveService';
import { CREDIT, editDesign, handle, nodeById, presentWith, WORDS } from './songDesign';

test.beforeEach(({ app }) => skipSampleService(app));

test('a square is dragged and turned, each gesture undoes by itself, and the output matches the canvas', async ({
  app,
  page,
}) => {
  await openPresetManager(page);
  await createLook(page, 'Song lyrics');
  await zoomTo(page, 0.5);
  // The new square is centred: (1920 - 200) / 2 = 860 and (1080 - 200) / 2 = 440.
  await page.keyboard.press('r');
  const square = canvasNode(page, 'Rectangle');
  expect(await boxOf(square)).toEqual({ x: 860, y: 440, width: 200, height: 200 });
  await page.keyboard.press('Enter');
  await expect(
    page.getByRole('toolbar', { name: 'Shape toolbar' }).getByRole('button').first(),
  ).toBeFocused();

  // At half zoom the drag moves the square 600 left and 240 up, from (860, 440) to (260, 200). The
  // exact figures leave no room for snapping.
  await dragBy(square, { x: -300, y: -120 }, { holding: 'Control' });
  expect(await boxOf(square)).toMatchObject({ x: 260, y: 200 });

  // From straight below the centre to 43 degrees round, which Shift pulls to 45.
  const [centre, grip] = [await middleOf(square), await middleOf(page.locator('[data-rotate-handle]'))];
  // The drag starts at the middle of the grip, so subtracting grip.y ends it 100 pixels below the
  // centre, however far out the grip sits. With 93 to the left, the angle is atan(93 / 100), about
  // 42.9 degrees.
  await dragBy(
    page.locator('[data-rotate-handle]'),
    { x: -93, y: centre.y + 100 - grip.y },
    { holding: 'Shift' },
  );
  await expect(square).toHaveAttribute('style', /rotate\(45deg\)/);
  await app.screenshot('editor-canvas');

  await page.keyboard.press('Control+z');
  await expect(square).not.toHaveAttribute('style', /rotate/);
  expect(await boxOf(square)).toMatchObject({ x: 260, y: 200 });
  await page.keyboard.press('Control+z');
  expect(await boxOf(square)).toMatchObject({ x: 860, y: 440 });

  // A press that only selects keeps what can be redone.
  await canvasNode(page, 'Song words').click({ position: { x: 20, y: 20 } });
  // Two redos bring back first the move, then the turn, so the saved preset holds both.
  await page.keyboard.press('Control+Shift+z');
  await page.keyboard.press('Control+Shift+z');
  await page.getByLabel('Preset name').fill('Diamond');
  await saveAndClose(page);
  await expect(presetCard(page, 'Diamond')).toBeVisible();

  await app.relaunch();
  const output = await presentWith(app, storedPresets(app)[0]?.id ?? '');
  const { colorAt } = await photograph(output);
  // The square's centre is (360, 300) and half its diagonal is about 141, so the turned top point
  // lies near y 159. A sample at y 175 is inside it but above the unturned top edge at 200. The
  // next sample, (270, 210), lies inside the unturned square and outside the diamond.
  expect(colorAt(360 / 1920, 175 / 1080), 'its top point').toEqual([255, 255, 255]);
  expect(colorAt(270 / 1920, 210 / 1080), 'where its corner was').toEqual([0, 0, 0]);
});

test('text is typed, scaled, nudged, copied and pasted', async ({ page }) => {
  await editDesign(page);
  await zoomTo(page, 0.5);
  await page.keyboard.press('t');
  const text = canvasNode(page, 'Plain text');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Welcome to our church');
  await page.keyboard.press('Escape');
  await expect(text).toHaveText('Welcome to our church');

  // The corner travels 400 canvas pixels to reach a width of 1200, so the box grew from 800, a
  // factor of 1.5. The font size has to grow with the box.
  await dragBy(handle(page, 'se'), { x: 200, y: 20 }, { holding: 'Control' });
  await expect(text.locator('[data-text-element]')).toHaveCSS('font-size', '72px');
  const scaled = await boxOf(text);
  expect(scaled).toMatchObject({ x: 560, width: 1200 });

  // On a clock that stands still the presses are quick however busy the machine is.
  await page.clock.setFixedTime(Date.now());
  for (let press = 0; press < 10; press++) await page.keyboard.press('ArrowRight');
  expect((await boxOf(text)).x).toBe(570);
  // One undo must take back all ten one-pixel nudges, as quick presses merge into a single history
  // step.
  await page.keyboard.press('Control+z');
  expect(await boxOf(text)).toEqual(scaled);

  await page.evaluate(() => navigator.clipboard.writeText('From the notice sheet'));
  await page.keyboard.press('Control+v');
  await expect(text.last()).toHaveText('From the notice sheet');

  await page.keyboard.press('Control+z');
  await page.keyboard.press('Control+c');
  // The copy may reach the clipboard after the key press has returned. Pasting before the notice
  // text is gone could insert that text instead of the copied node.
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe('');
  await page.keyboard.press('Control+v');
  await expect(text).toHaveText(['Welcome to our church', 'Welcome to our church']);
  expect(await boxOf(text.last())).toMatchObject({ x: scaled.x + 20, y: scaled.y + 20 });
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
  // The box is 960 by 480 canvas pixels, the same 2:1 shape as the picture, so "cover" starts with
  // nothing cut off.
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
  // offsetWidth ignores CSS transforms, so it gives the picture's layout width in canvas pixels
  // even at half zoom.
  const pictureWidth = () => photo.locator('img').evaluate((picture: HTMLElement) => picture.offsetWidth);

  await photo.click();
  // The box loses 200 pixels, 960 to 760, while the picture inside stays 960 wide: it is cut, not
  // squeezed.
  await dragBy(handle(page, 'e'), { x: -100, y: 0 }, { holding: 'Control' });
  expect(await boxOf(photo)).toMatchObject({ x: 480, width: 760, height: 480 });
  expect(await pictureWidth()).toBe(960);
  await page.keyboard.press('Control+z');

  await photo.dblclick();
  await page.getByRole('toolbar', { name: 'Crop' }).getByRole('button', { name: '1:1' }).click();
  // The 1:1 box spans 720 to 1200. Undragged, the picture spans 480 to 1440 and its blue half
  // starts at 960. Moving it 240 left brings its right edge to 1200 and the blue to 720, which
  // fills the box.
  await dragBy(photo, { x: -200, y: 0 });
  await app.screenshot('editor-crop');
  await page.keyboard.press('Enter');
  expect(await boxOf(photo)).toMatchObject({ x: 720, width: 480, height: 480 });

  // Choosing the ratio and dragging the picture count as one step, so a single undo restores the
  // full width and empties the history. The redo then puts the crop back before saving.
  await page.keyboard.press('Control+z');
  expect((await boxOf(photo)).width).toBe(960);
  await expect(presetEditor(page).getByRole('button', { name: 'Nothing to undo' })).toBeVisible();
  await page.keyboard.press('Control+y');
  await saveAndClose(page);
  await closePresetManager(page);

  const { colorAt } = await photograph(await presentWith(app, 'look'));
  // Without the drag, x 740 would still show red. The sample at 700 lies just left of the cropped
  // box but inside the uncropped photo, so black there shows that the crop reached the output.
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

  // The sweep runs from the canvas centre (960, 540) to (240, 580). Red spans 192 to 384, so it is
  // only partly covered, and touching a node is enough to select it.
  await dragBy(canvasOf(page), { x: -360, y: 20 });
  // "Ctrl+G" on a Cyrillic keyboard.
  await page.evaluate(() =>
    document.activeElement?.dispatchEvent(
      new KeyboardEvent('keydown', { key: 'п', code: 'KeyG', ctrlKey: true, bubbles: true }),
    ),
  );
  await page.keyboard.press('Escape');

  // Three screen pixels short of the canvas's centre line.
  await dragBy(red, { x: 237, y: 0 }, { holding: 'Alt' });
  // The drag of 474 canvas pixels would put red at 666 and the pair's middle at 954. Snapping adds
  // 6 to reach 960, giving 672 and 1056. Blue follows because the two are grouped, and the nodes
  // that move keep the original ids.
  expect([(await boxOf(red)).x, (await boxOf(blue)).x]).toEqual([672, 1056]);
  await expect(canvasNode(page, 'Rectangle')).toHaveCount(4);
  await page.keyboard.press('Control+z');
  await expect(canvasNode(page, 'Rectangle')).toHaveCount(2);

  // The pair spans 192 to 768, and 288 more makes it 1.5 times as wide. Blue's offset of 384
  // becomes 576, so x is 768, and its height grows from 216 to 324 although the pointer never
  // moves down.
  await dragBy(handle(page, 'se'), { x: 144, y: 0 }, { holding: 'Control' });
  expect(await boxOf(blue)).toEqual({ x: 768, y: 432, width: 288, height: 324 });

  const before = await middleOf(canvasOf(page));
  // With Space held, a drag pans the view instead of moving nodes or changing the selection.
  // middleOf measures on screen, so the distance is not doubled here.
  await page.keyboard.down('Space');
  await dragBy(canvasOf(page), { x: 80, y: -40 });
  await page.keyboard.up('Space');
  expect(await middleOf(canvasOf(page))).toEqual({ x: before.x + 80, y: before.y - 40 });
  await expect(blue).toHaveAttribute('aria-selected', 'true');

  await page.keyboard.press("Control+'");
  // Red starts at 192, so 340 canvas pixels to the left carry it past the canvas edge, which gives
  // the overflow preview something to show.
  await dragBy(red, { x: -170, y: 0 });
  await app.screenshot('editor-guides');
  await expect(page.getByTestId('editor-overflow-preview')).toBeAttached();
});

test('what is selected is dragged from under the words, but not a background', async ({ page, media }) => {
  const src = await importMedia(page, await media.picture('red.jpg', { color: 'red' }));
  const behind = { id: 'behind', type: 'image', src, x: 0, y: 0, width: 1, height: 1 } as const;
  await editDesign(page, behind, { ...behind, id: 'photo', x: 0.3, y: 0.05, width: 0.4, height: 0.4 });
  await zoomTo(page, 0.5);
  const [background, photo, words] = [
    nodeById(page, 'behind'),
    nodeById(page, 'photo'),
    nodeById(page, 'words'),
  ];
  const places = async () =>
    (await Promise.all([background, photo, words].map((node) => boxOf(node)))).map(({ x }) => x);

  // With the photo selected, dragging on the words moves the photo from 576 to 676 and leaves the
  // words at 192.
  await photo.click({ position: { x: 100, y: 180 } });
  await dragBy(words, { x: 50, y: 0 }, { holding: 'Control' });
  expect(await places()).toEqual([0, 676, 192]);
  await words.click();
  await expect(words).toHaveAttribute('aria-selected', 'true');

  // A selected background does not take over the drag: it stays at 0 and the words move from 192
  // to 292.
  await background.click({ position: { x: 100, y: 400 } });
  await dragBy(words, { x: 50, y: 0 }, { holding: 'Control' });
  expect(await places()).toEqual([0, 676, 292]);

  await photo.click({ button: 'right', position: { x: 100, y: 180 } });
  await expect(page.getByRole('menuitem', { name: 'Bring to front' })).toBeDisabled();
  await expect(page.getByRole('menuitem', { name: 'Send backward' })).toBeEnabled();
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
  // Comparing a ratio keeps the check independent of zoom. On this canvas the guide belongs at 480
  // of 720. boundingBox gives null for an element that isn't visible, and the guards pass that
  // null on, so the assertion fails.
  expect(canvas && guide && (guide.y - canvas.y) / canvas.height).toBeCloseTo(2 / 3);
});

test("a theme's node has no handles and no menu, and stays out of groups", async ({ app, page }) => {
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
  // A count of zero would also hold before the editor had reacted to the click, so the lock badge
  // is awaited first.
  await expect(page.getByRole('menu').or(handle(page, 'se'))).toHaveCount(0);

  await nodeById(page, 'words').click({ modifiers: ['Shift'] });
  await page.keyboard.press('Control+g');
  await expect(page.getByText('Theme objects cannot be grouped')).toBeVisible();
});
