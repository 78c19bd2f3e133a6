// Paints the backgrounds of posts that the local stand-in serves. They are committed, so this runs only when they change.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from '@playwright/test';
import { findBrowser } from '@shell/chromium/browser/findBrowser';
import sharp from 'sharp';
import { paintBackground } from './paintBackground';
import { BACKGROUNDS, STYLES } from './scenes';

/**
 * Relative to the working directory, so the script has to be started from the project's root.
 */
const OUTPUT_FOLDER = 'devcloud/posts/backgrounds';
const SIZES = {
  square: { width: 1080, height: 1080 },
  tall: { width: 1080, height: 1350 },
  story: { width: 1080, height: 1920 },
};
const CELL_PIXELS = 20;

/**
 * Undoes the sRGB curve, because brightness can be averaged only as linear light: a channel of 128
 * becomes about 0.216, not 0.5.
 */
const linear = (channel: number) => {
  const share = channel / 255;
  return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
};
const rounded = (value: number) => Math.round(value * 1000) / 1000;
const mean = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;

/** How bright and how colourful a picture is, as the words over it need to know. */
async function measure(picture: Buffer, { width, height }: { width: number; height: number }) {
  const cols = 12;
  // Keeps the cells nearly square: 12 rows for the square size, 15 for the tall one, and 21 for
  // the story, rounded from 21.33. The resize then stretches slightly so that whole cells cover
  // the whole picture.
  const rows = Math.round((cols * height) / width);
  const { data } = await sharp(picture)
    .resize(cols * CELL_PIXELS, rows * CELL_PIXELS, { fit: 'fill' })
    .removeAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });

  const cells: number[][] = Array.from({ length: cols * rows }, () => []);
  const saturations: number[] = [];
  // Without alpha, the raw data holds three bytes for each pixel, row after row.
  for (let pixel = 0; pixel * 3 < data.length; pixel++) {
    const [red = 0, green = 0, blue = 0] = data.subarray(pixel * 3, pixel * 3 + 3);
    const column = Math.floor((pixel % (cols * CELL_PIXELS)) / CELL_PIXELS);
    const row = Math.floor(pixel / (cols * CELL_PIXELS) / CELL_PIXELS);
    cells[row * cols + column]?.push(0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue));
    // Saturation as in HSV. Black has no largest channel to divide by, so it counts as 0.
    const most = Math.max(red, green, blue);
    saturations.push(most === 0 ? 0 : (most - Math.min(red, green, blue)) / most);
  }

  // Each cell holds 400 values, so 0.9 picks index 359 of the sorted ones and 0.1 picks index 39.
  // The copy keeps `cells` in its order, since sort works in place.
  const percentile = (part: number) =>
    cells.map((cell) => rounded([...cell].sort((a, b) => a - b)[Math.floor(part * (cell.length - 1))] ?? 0));
  // The cells are equally large, so the mean of their means is the mean of all the pixels.
  const brightness = mean(cells.map(mean));
  return {
    light: brightness < 0.12 ? 'dark' : brightness < 0.4 ? 'mid' : 'bright',
    saturation: rounded(mean(saturations)),
    luma: {
      cols,
      rows,
      mean: cells.map((cell) => rounded(mean(cell))),
      p90: percentile(0.9),
      p10: percentile(0.1),
    },
  };
}

const browser = await chromium.launch({ executablePath: findBrowser() });
const page = await browser.newPage();
mkdirSync(OUTPUT_FOLDER, { recursive: true });

const backgrounds: { id: string; style: string; [field: string]: unknown }[] = [];
for (const [id, { style, tags, scene }] of Object.entries(BACKGROUNDS)) {
  const files: Record<string, object> = {};
  for (const [sizeId, size] of Object.entries(SIZES)) {
    // The viewport has the size of the picture, so the screenshot holds exactly the SVG and no
    // margin.
    await page.setViewportSize(size);
    await page.setContent(
      `<style>* { margin: 0; } svg { display: block; }</style>${paintBackground(scene, size)}`,
    );
    const path = `${id}-${sizeId}.jpg`;
    // The encoded JPEG is what gets measured below, so the figures describe the file that is
    // written and not the drawing before compression.
    const picture = await sharp(await page.screenshot())
      .jpeg({ quality: 80, mozjpeg: true })
      .toBuffer();
    writeFileSync(join(OUTPUT_FOLDER, path), picture);
    files[sizeId] = { path, ...size, ...(await measure(picture, size)) };
  }
  // The sizes can differ in brightness, but the background carries one light tag, and the tall
  // size decides it.
  const light = Reflect.get(files.tall ?? {}, 'light');
  backgrounds.push({ id, family: style, style, tags: [...tags, `light:${light}`], files });
}
await browser.close();

/**
 * The cover is the first match in the order of BACKGROUNDS, so moving an entry there can change a
 * style's cover.
 */
const styles = Object.entries(STYLES).map(([key, style]) => ({
  key,
  ...style,
  cover: backgrounds.find((background) => background.style === key)?.id,
}));
const manifest = { version: 1, generatedAt: new Date().toISOString(), backgrounds, styles };
writeFileSync(join(OUTPUT_FOLDER, 'manifest.json'), `${JSON.stringify(manifest)}\n`);
