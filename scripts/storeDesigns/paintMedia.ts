/*
 * Paints pictures and the looping video in pages of a browser that the caller opens and closes. A
 * landscape is a single screenshot; the loop is drawn frame by frame on a canvas, saved as JPEGs
 * and encoded twice by ffmpeg. Both ways leave a master and a poster in the given folder, under
 * names that the manifest in `makePackage` repeats.
 */
import { execFile } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { Browser } from '@playwright/test';
import sharp from 'sharp';
import { HEIGHT, type Landscape, paintLandscape, WIDTH } from '../sampleService/landscape';
import { LIGHT_SHADER } from './lightShader';

const FPS = 30;
/**
 * Twelve seconds: 30 × 12 = 360 frames, from which `LOOP` derives a duration of 12000 ms.
 */
const FRAMES = FPS * 12;

/** The facts of the video that `filmLight` makes. */
export const LOOP = { width: WIDTH, height: HEIGHT, fps: FPS, durationMs: (FRAMES / FPS) * 1000 };

const ffmpeg = (...args: string[]) => promisify(execFile)('ffmpeg', ['-v', 'error', '-y', ...args]);

async function savePoster(picture: Buffer | string, folder: string): Promise<void> {
  await sharp(picture).resize({ width: 640 }).webp({ quality: 82 }).toFile(join(folder, 'thumb4.webp'));
}

/** Leaves the picture and its small copy in the folder, named as in a media library. */
export async function paintPicture(browser: Browser, scene: Landscape, folder: string): Promise<void> {
  const page = await browser.newPage({ viewport: { width: WIDTH, height: HEIGHT } });
  await page.setContent(
    `<style>* { margin: 0 } svg { position: fixed; inset: 0 }</style>${paintLandscape(scene)}`,
  );
  const picture = await page.screenshot();
  await page.close();

  mkdirSync(folder, { recursive: true });
  await sharp(picture).jpeg({ quality: 88 }).toFile(join(folder, 'original.jpg'));
  await savePoster(picture, folder);
}

/** The same for a video, with a smaller rendition of it too. Its last frame leads into its first. */
export async function filmLight(browser: Browser, folder: string): Promise<void> {
  const frames = join(folder, 'frames');
  const page = await browser.newPage({ viewport: { width: WIDTH, height: HEIGHT } });
  await page.setContent(`<canvas width="${WIDTH}" height="${HEIGHT}"></canvas>`);
  // The script looks for the canvas at once, so the page's content must be set before. It leaves
  // `drawLight` as a global for the calls below.
  await page.evaluate(LIGHT_SHADER);
  mkdirSync(frames, { recursive: true });

  for (let frame = 0; frame < FRAMES; frame++) {
    // The share runs from 0 to 359/360 and never reaches 1. That moment looks the same as 0, and
    // would show one picture twice where the loop closes.
    const picture = await page.evaluate<string>(`drawLight(${frame / FRAMES})`);
    // The page answers a data URL, of which only the part after the comma is the picture. Four
    // digits, as in `0007.jpg`, match the `%04d` that ffmpeg reads.
    writeFileSync(
      join(frames, `${String(frame).padStart(4, '0')}.jpg`),
      picture.split(',')[1] ?? '',
      'base64',
    );
  }
  await page.close();

  const source = ['-framerate', String(FPS), '-i', join(frames, '%04d.jpg')];
  // A key frame at least every 30 frames, one second, keeps seeking quick.
  const encoding = ['-c:v', 'libx264', '-preset', 'slow', '-pix_fmt', 'yuv420p', '-g', String(FPS)];
  const file = ['-movflags', '+faststart'];
  await ffmpeg(...source, ...encoding, '-crf', '25', ...file, join(folder, 'original.mp4'));
  // The width of -2 keeps the proportions and rounds to an even number, which yuv420p needs.
  await ffmpeg(
    ...source,
    '-vf',
    'scale=-2:720',
    ...encoding,
    '-crf',
    '27',
    ...file,
    join(folder, 'proxy720.mp4'),
  );
  await savePoster(join(frames, '0000.jpg'), folder);
}
