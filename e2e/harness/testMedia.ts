import { execFile } from 'node:child_process';
import { createHash, randomUUID } from 'node:crypto';
import { copyFileSync, existsSync, mkdirSync, renameSync } from 'node:fs';
import { extname, join } from 'node:path';
import { promisify } from 'node:util';
import { ROOT } from '../../scripts/build/project';

const CACHE = join(ROOT, '.cache', 'test-media');

interface PictureOptions {
  width?: number;
  height?: number;
  /** One flat colour, as ffmpeg names it. Without it, a moving test card. */
  color?: string;
}

interface VideoOptions extends PictureOptions {
  seconds?: number;
  sound?: boolean;
}

const VIDEO_CODECS: Record<string, string[]> = {
  '.webm': ['-c:v', 'libvpx-vp9', '-deadline', 'realtime', '-c:a', 'libopus'],
  '.mp4': ['-c:v', 'libx264', '-preset', 'ultrafast', '-c:a', 'aac', '-movflags', '+faststart'],
};

function pictureSource({ width = 1280, height = 720, color }: PictureOptions): string[] {
  const source = color ? `color=color=${color}:` : 'testsrc2=';
  return ['-f', 'lavfi', '-i', `${source}size=${width}x${height}:rate=30`];
}

/** Makes real media files in a folder; each method answers the file's path. The name's extension picks the format. */
export class TestMedia {
  readonly #folder: string;

  constructor(folder: string) {
    this.#folder = folder;
  }

  picture(name: string, options: PictureOptions = {}): Promise<string> {
    return this.ffmpeg(name, [...pictureSource(options), '-frames:v', '1']);
  }

  video(name: string, { seconds = 2, sound = false, ...picture }: VideoOptions = {}): Promise<string> {
    return this.ffmpeg(name, [
      ...pictureSource({ width: 640, height: 360, ...picture }),
      ...(sound ? ['-f', 'lavfi', '-i', 'sine=frequency=440'] : []),
      ...['-t', String(seconds), '-pix_fmt', 'yuv420p', '-g', '30'],
      ...(VIDEO_CODECS[extname(name)] ?? []),
    ]);
  }

  /** `args` is all but the output file. What they make is kept, so each file is encoded once. */
  async ffmpeg(name: string, args: string[]): Promise<string> {
    const extension = extname(name);
    const cached = join(CACHE, createHash('sha256').update(args.join(' ')).digest('hex') + extension);

    if (!existsSync(cached)) {
      const partial = join(CACHE, randomUUID() + extension);
      mkdirSync(CACHE, { recursive: true });
      await promisify(execFile)('ffmpeg', ['-v', 'error', ...args, partial]);
      renameSync(partial, cached);
    }

    const path = join(this.#folder, name);
    copyFileSync(cached, path);
    return path;
  }
}
