/*
 * Builds a song design from nothing and demands that the outputs match the canvas almost pixel for
 * pixel. The canvas is photographed once for the main layout and once for the livestream layout,
 * then the design is saved and presented, and each photograph is compared with its own output.
 * This rests on equal sizes: the canvas is zoomed to SCALE, and both displays have the size that
 * canvasPicture cuts out. The slide carries the role's default words, so that canvas and screen
 * show the same text.
 */
import type { Page } from '@playwright/test';
import { roleDefaultText } from '@shared/presets/roles/roleRegistry';
import sharp from 'sharp';
import { LAPTOP } from '../harness/displays';
import { expect, test } from '../harness/test';
import { button } from '../support/button';
import {
  canvasNode,
  canvasOf,
  closePresetManager,
  createLook,
  dragBy,
  openPresetManager,
  saveAndClose,
  storedPresets,
  zoomTo,
} from '../support/editor';
import { openOutputs, STREAM_FEED, shownLayer } from '../support/live';
import { lyricSlide, setService, skipSampleService } from '../support/liveService';
import { slideCard } from '../support/timeline';
import { openPanel } from './scriptureDesign';

/** Both are as large as the canvas at half its size, so that nothing is scaled before it is compared. */
const SMALL_PROJECTOR = { ...STREAM_FEED, label: 'Small projector', x: 1920 };
/**
 * The zoom at which a canvas 1920 wide is exactly as wide as the stream display.
 */
const SCALE = STREAM_FEED.width / 1920;

/** What only the editor draws. */
const HIDE_GUIDES = '[data-testid="lower-third-guide"], [data-selection-frame] { display: none !important }';

test.use({ setup: { displays: [LAPTOP, SMALL_PROJECTOR, STREAM_FEED] } });
test.beforeEach(({ app }) => skipSampleService(app));

/**
 * Cuts the canvas out of the page at the stream display's size, so the zoom must already be SCALE.
 * The guides are hidden by a style that lasts for the screenshot alone and leaves the editor as it
 * was. The corner is rounded to whole pixels, because a clip between two pixels would shift the
 * picture against the output.
 */
async function canvasPicture(page: Page): Promise<Buffer> {
  const box = await canvasOf(page).boundingBox();
  const { width, height } = STREAM_FEED;

  return page.screenshot({
    style: HIDE_GUIDES,
    clip: { x: Math.round(box?.x ?? 0), y: Math.round(box?.y ?? 0), width, height },
  });
}

/** The share of the pixels that differ by more than the smoothing of an edge. */
async function differenceOf(first: Buffer, second: Buffer): Promise<number> {
  // Reduced to one grey byte per pixel, so that an index means the same place in both buffers and
  // the length is the number of pixels.
  const [a, b] = await Promise.all(
    [first, second].map((file) => sharp(file).removeAlpha().greyscale().raw().toBuffer()),
  );
  if (!a || a.length !== b?.length) throw new Error('The pictures differ in size');

  // A grey of 120 against 155 differs by 35 and is let pass; 120 against 165 differs by 45 and
  // counts.
  return a.filter((value, index) => Math.abs(value - (b[index] ?? 0)) > 40).length / a.length;
}

test('a song design made from nothing looks on the screens as it does on the canvas', async ({
  app,
  page,
}) => {
  const [projector, stream] = await openOutputs(app, ['MAIN', 'STREAM'], {
    displayOf: { MAIN: SMALL_PROJECTOR, STREAM: STREAM_FEED, CONFIDENCE: LAPTOP },
  });
  await openPresetManager(page);
  await createLook(page, 'Song lyrics');
  await page.getByLabel('Preset name').fill('Harvest');

  const backgrounds = await openPanel(page, 'Backgrounds');
  await backgrounds.getByRole('tab', { name: 'Color' }).click();
  await button(backgrounds, 'Deep Blue').click();
  const shapes = await openPanel(page, 'Shapes');
  await button(shapes, 'Circle').click();
  await page.keyboard.press('Escape');
  await zoomTo(page, SCALE);
  await dragBy(canvasNode(page, 'Circle'), { x: -380, y: -180 }, { holding: 'Control' });

  // The layout has its words, so this is a text of the design's own.
  await page.keyboard.press('Escape');
  await page.keyboard.press('t');
  await dragBy(canvasNode(page, 'Plain text'), { x: 0, y: 200 }, { holding: 'Control' });
  await canvasNode(page, 'Plain text').dblclick();
  await page.keyboard.type('Harvest festival');
  await page.keyboard.press('Escape');
  // Taken before the switch to Online, after which the same canvas shows the livestream layout.
  const screenCanvas = await canvasPicture(page);

  await button(page, 'Online').click();
  await button(page, 'Canvas settings').click();
  await button(page, 'Livestream background').click();
  await button(page, 'Copy main background').click();
  await page.getByRole('slider', { name: 'Band height' }).press('End');
  await page.keyboard.press('Escape');
  const onlineCanvas = await canvasPicture(page);
  await app.screenshot('editor-new-song-design');

  await saveAndClose(page);
  await closePresetManager(page);
  // The default text of the role is what the canvas showed in the lyrics box. Other words would
  // make the pictures differ even if the design were drawn correctly.
  await setService(page, [lyricSlide(roleDefaultText('song-lyrics'), storedPresets(app)[0]?.id ?? '')]);
  await slideCard(page, 'Amazing').click();
  await expect(shownLayer(stream)).toContainText('Amazing');

  // Polled, because the projector may still be changing to the slide when the stream already has
  // its words. On a picture of 960 by 540 the limit of 0.0003 allows about 155 of 518,400 pixels.
  await expect
    .poll(async () => differenceOf(screenCanvas, await projector.screenshot()))
    .toBeLessThan(0.0003);
  await expect.poll(async () => differenceOf(onlineCanvas, await stream.screenshot())).toBeLessThan(0.0003);
});
