import { execFileSync } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from '@playwright/test';
import type { MediaItemManifest } from '@shared/media/manifest';
import type { App } from '../harness/App';
import type { TestMedia } from '../harness/testMedia';
import { libraryPanel, openTab } from '../support/browser';

/** The queue lets 20 seconds pass after a start, and the machine may be busy. */
export const QUEUE_WAIT = { timeout: 120_000, intervals: [100] };

interface ProbedStream {
  codec_type: string;
  codec_name: string;
  width?: number;
  height?: number;
  pix_fmt?: string;
  nb_read_packets: string;
}

/** What a tool that shares no code with the program finds in a file. */
export function ffprobe(path: string) {
  const args = ['-v', 'error', '-count_packets', '-show_streams', '-show_format', '-of', 'json', path];
  const report: { streams: ProbedStream[]; format: { duration: string } } = JSON.parse(
    execFileSync('ffprobe', args, { encoding: 'utf8' }),
  );
  const picture = report.streams.find((stream) => stream.codec_type === 'video');

  return {
    codecs: report.streams.map((stream) => stream.codec_name),
    size: `${picture?.width}x${picture?.height}`,
    pixelFormat: picture?.pix_fmt,
    frames: Number(picture?.nb_read_packets),
    seconds: Number(report.format.duration),
  };
}

/** The red, green, blue and alpha of a file's first frame, at a place given in fractions. */
export function pixelAt(path: string, x = 0.5, y = 0.5): number[] {
  // ffmpeg's own VP9 decoder ignores the alpha plane.
  const decoder = path.endsWith('.webm') ? ['-c:v', 'libvpx-vp9'] : [];
  const filter = `format=rgba,crop=1:1:iw*${x}:ih*${y}`;

  return [
    ...execFileSync('ffmpeg', [
      '-v',
      'error',
      ...decoder,
      '-i',
      path,
      '-vf',
      filter,
      '-frames:v',
      '1',
      '-f',
      'rawvideo',
      '-',
    ]),
  ];
}

/** A test card at 60 frames a second, with a tone. */
export function fastClip(
  media: TestMedia,
  name: string,
  { size = '320x180', seconds = 2, audio = 'aac', crf = 30 } = {},
) {
  return media.ffmpeg(name, [
    ...['-f', 'lavfi', '-i', `testsrc2=size=${size}:rate=60`, '-f', 'lavfi', '-i', 'sine=sample_rate=48000'],
    ...[
      '-t',
      String(seconds),
      '-pix_fmt',
      'yuv420p',
      '-c:v',
      'libx264',
      '-preset',
      'veryfast',
      '-crf',
      String(crf),
      '-c:a',
      audio,
    ],
  ]);
}

export function itemIds({ dataFolder }: App): string[] {
  return readdirSync(join(dataFolder, 'media-library')).filter((name) => !name.startsWith('.'));
}

/** An item's folder, read afresh at each call. */
export function itemOnDisk({ dataFolder }: App, id: string) {
  const path = (file: string) => join(dataFolder, 'media-library', id, file);
  const manifest = (): MediaItemManifest => JSON.parse(readFileSync(path('item.json'), 'utf8'));

  return {
    id,
    path,
    manifest,
    files: () => readdirSync(path('')).sort(),
    master: () => path(manifest().parts.master.file),
    normalize: () => manifest().video?.normalize,
  };
}

export type ItemOnDisk = ReturnType<typeof itemOnDisk>;

/** Drops a file on the Media tab, gives the frame-rate question this answer, and finds the new item. */
export async function addToLibrary(
  app: App,
  path: string,
  answer?: 'Keep 60' | 'Convert to 30',
): Promise<ItemOnDisk> {
  const known = new Set(itemIds(app));
  const listed = async () => {
    const ids = await app.page.evaluate(() => __unifiedStore().media.items.map(({ id }) => id));
    return ids.find((id) => !known.has(id)) ?? '';
  };

  await openTab(app.page, 'Media');
  await app.desktop.dropFiles(libraryPanel(app.page), [path]);
  if (answer) await app.page.getByRole('button', { name: answer }).click();

  await expect.poll(listed).not.toBe('');
  return itemOnDisk(app, await listed());
}

/** Waits for the queue's verdict on an item, which must be the expected one. */
export async function expectSettled(item: ItemOnDisk, state: 'compliant' | 'done'): Promise<void> {
  await expect.poll(() => item.normalize()?.state, QUEUE_WAIT).not.toBe('pending');
  expect(item.normalize()).toMatchObject({ state, failReason: null });
}
