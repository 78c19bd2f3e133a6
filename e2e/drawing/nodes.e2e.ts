/*
 * Draws preset nodes in a real browser page and checks what comes out: text that fits its box,
 * text typed in place, cropped and turned media, and a missing file. A probe is installed in the
 * page before each test. The tests hand it plain node data, then find the results by node id and
 * judge them by DOM measurements or by pixels from a screenshot. Media has to be imported first,
 * because nodes refer to it by the relative path that the import returns.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator, Page } from '@playwright/test';
import { isFailure } from '@shared/bridge/contract';
import type { MediaItem } from '@shared/media/mediaItem';
import type { PresetNode } from '@shared/presets/node';
import { svgToDataUrl } from '@shared/svg/svgDataUrl';
import sharp from 'sharp';
import { expect, test } from '../harness/test';
import type { Drawing } from './canvasProbe';
import { installCanvasProbe } from './installCanvasProbe';

const LONG_TEXT =
  'The **LORD** is my shepherd; I shall not want. He maketh me to lie down in *green* pastures. '.repeat(4);
const RED = [255, 0, 0];
const BLUE = [0, 0, 255];

/**
 * The caller's fields are spread last, so they override the defaults of a text box that fills the
 * canvas.
 */
const node = (id: string, fields: Partial<PresetNode>): PresetNode => ({
  id,
  type: 'text',
  x: 0,
  y: 0,
  width: 1,
  height: 1,
  ...fields,
});
/**
 * The drawings travel as an argument because the callback runs inside the page, where the test's
 * own variables do not exist.
 */
const draw = (page: Page, drawings: Drawing[]) => page.evaluate((all) => canvasProbe.draw(all), drawings);
const drawn = (page: Page, id: string) => page.locator(`#canvas-probe [data-node-id="${id}"]`);

async function importMedia(page: Page, path: string): Promise<MediaItem> {
  const item = await page.evaluate((file) => window.mediaAPI.importMedia(file), path);
  // A failed import comes back as an ordinary value, so it is turned into an error here, before a
  // test can use its path.
  if (isFailure(item)) throw new Error(item.error);
  return item;
}

/** The colours at a quarter and at three quarters of an element's diagonal, each channel as off or full. */
async function diagonalColors(element: Locator): Promise<number[][]> {
  const { data, info } = await sharp(await element.screenshot())
    .raw()
    .toBuffer({ resolveWithObject: true });

  return [0.25, 0.75].map((share) => {
    // The offset of a pixel's first byte: in a 240 by 135 picture with 3 channels, the quarter
    // point is row 33, column 60, so (33 × 240 + 60) × 3 = 23940.
    const start =
      (Math.floor(info.height * share) * info.width + Math.floor(info.width * share)) * info.channels;
    // Three bytes leave out any alpha. The threshold absorbs small losses from video compression,
    // so 250 becomes 255 and 12 becomes 0.
    return [...data.subarray(start, start + 3)].map((channel) => (channel > 127 ? 255 : 0));
  });
}

test.beforeEach(({ page }) => installCanvasProbe(page));

test('a long text shrinks into its box once its font is there, with the same lines at every size', async ({
  page,
}) => {
  const nodes = [
    node('verse', {
      role: 'verse',
      text: LONG_TEXT,
      fontFamily: 'Playfair Display',
      fontSize: 120,
      height: 0.4,
    }),
  ];
  // A declared font face stays unloaded until some text needs it, so this list shows which
  // families were really fetched.
  const loadedFamilies = () =>
    page.evaluate(() =>
      [...document.fonts].filter((face) => face.status === 'loaded').map((face) => face.family),
    );
  const layouts = () =>
    drawn(page, 'verse').evaluateAll((boxes) =>
      boxes.map((box) => {
        const { width, height } = box.getBoundingClientRect();
        const words = box.querySelector('[data-text-content]');
        const range = document.createRange();
        range.selectNodeContents(words ?? box);

        // Line widths are taken as shares of the box, so equal breaks give equal strings at both
        // sizes: 480 of 960 and 120 of 240 are both 0.50.
        return {
          fits: range.getBoundingClientRect().height <= height,
          lineEnds: [...range.getClientRects()].map((line) => (line.width / width).toFixed(2)).join(),
        };
      }),
    );

  await draw(
    page,
    [960, 240].map((shownWidth) => ({ nodes, shownWidth })),
  );

  // Fitting goes on after the drawing call returns, so the line ends are compared only once both
  // sizes fit.
  await expect.poll(async () => (await layouts()).map(({ fits }) => fits)).toEqual([true, true]);
  const [large, small] = await layouts();
  expect(small?.lineEnds).toBe(large?.lineEnds);
  expect(await loadedFamilies()).toContain('Playfair Display');
  expect(await loadedFamilies()).not.toContain('Pacifico');
});

test('text is edited in place, with emphasis from the keyboard and never from a typed star', async ({
  page,
}) => {
  await page.evaluate(
    (edited) => canvasProbe.edit(edited),
    node('text', { text: 'God is', width: 700, height: 300 }),
  );
  await expect(page.locator('#canvas-probe').getByRole('textbox')).toBeFocused();

  await page.keyboard.type(' love');
  await page.keyboard.press('Control+b');
  await page.keyboard.press('Control+i');
  // Undo, redo and undo again end one step back: the italic is gone and the bold stays.
  for (const keys of ['Control+z', 'Control+y', 'Control+z']) await page.keyboard.press(keys);
  await page.keyboard.press('Home');
  await page.keyboard.type('*Amen*');
  await page.keyboard.press('Enter');
  await page.mouse.click(720, 320);
  await page.keyboard.press('Escape');

  // The typed stars are stored as a different star character, so they cannot be read as emphasis
  // marks, while the bold from the keyboard is stored as real ones.
  await expect(page.locator('[data-stored-text]')).toHaveAttribute(
    'data-stored-text',
    '∗Amen∗\nGod is **love**',
  );
});

test('pictures and videos are cropped and turned alike, and an SVG is recoloured without running', async ({
  page,
  media,
}) => {
  // A red frame whose right half, from x = 320, is painted blue, so a crop or a turn changes the
  // sampled colours.
  const halves = ['-f', 'lavfi', '-i', 'color=red:size=640x360,drawbox=x=320:w=320:color=blue:t=fill'];
  const picture = await importMedia(page, await media.ffmpeg('halves.png', [...halves, '-frames:v', '1']));
  const video = await importMedia(
    page,
    await media.ffmpeg('halves.mp4', [...halves, '-t', '1', '-pix_fmt', 'yuv420p']),
  );
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 9" onload="top.ran=1"><rect width="16" height="9" fill="#f00"/></svg>';
  // The top right quarter of the frame, which is blue throughout.
  const crop = { x: 0.5, y: 0, width: 0.5, height: 0.5 };

  const image = { type: 'image', src: picture.relPath } as const;
  const clip = { type: 'video', videoSrc: video.relPath } as const;
  // Turned by 270 degrees, the red left half ends at the bottom and the blue right half on top, so
  // the diagonal reads blue, then red. The SVG's fill is written #f00 but mapped under "red", so
  // the match must go by colour and not by spelling.
  const cases: [Partial<PresetNode>, isBackground: boolean, colors: number[][]][] = [
    [image, false, [RED, BLUE]],
    [{ ...image, crop }, false, [BLUE, BLUE]],
    [{ ...image, crop }, true, [BLUE, BLUE]],
    [{ ...image, rotation: 270 }, true, [BLUE, RED]],
    [{ ...clip, crop }, false, [BLUE, BLUE]],
    [{ ...clip, rotation: 270 }, true, [BLUE, RED]],
    [
      {
        type: 'image',
        isSvg: true,
        src: svgToDataUrl(svg),
        svgOriginalContent: svg,
        svgColorMap: { red: 'blue' },
      },
      false,
      [BLUE, BLUE],
    ],
  ];
  await draw(
    page,
    cases.map(([fields, videoIsBackground], index) => ({
      nodes: [node(`${index}`, fields)],
      videoIsBackground,
      videoMode: 'live',
      shownWidth: 240,
    })),
  );

  for (const [index, [, , colors]] of cases.entries()) {
    await expect.poll(() => diagonalColors(drawn(page, `${index}`)), `case ${index}`).toEqual(colors);
  }
  // The SVG's onload handler would have set this global on the top window.
  expect(await page.evaluate('globalThis.ran')).toBeUndefined();
});

test('a lost file is explained on a preview and leaves an output blank', async ({ app, page, media }) => {
  app.problems.expect(/404|Resource error|not found/i);
  const { relPath } = await importMedia(page, await media.video('lost.mp4'));
  // Deleted only after the import, so that the node holds a path that was once valid.
  rmSync(join(app.dataFolder, relPath));

  await draw(
    page,
    [true, false].map((isPreview) => ({
      nodes: [node(`${isPreview}`, { videoSrc: relPath })],
      isPreview,
      videoMode: 'live',
      shownWidth: 480,
    })),
  );

  await expect(drawn(page, 'true')).toContainText('Video not found');
  await expect(drawn(page, 'false').locator('[data-media-placeholder="blank"]')).toBeAttached();
  await expect(drawn(page, 'false')).toHaveText('');
  await app.screenshot('drawing-lost-file');
});
