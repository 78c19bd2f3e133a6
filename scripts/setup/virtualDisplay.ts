import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { Readable } from 'node:stream';
import { ROOT } from '../build/project';

const SIZE = '1440x900x24';
const PICTURE_INTERVAL_MS = 5000;

/** Of the header that precedes the picture in a screen's file, what tells where its pixels lie. */
const HEADER = { size: 0, width: 16, height: 20, bytesPerLine: 48, colors: 76 };
const COLOR_ENTRY_BYTES = 12;
const PIXEL_BYTES = 4;

const output = (command: string, ...args: string[]) =>
  spawnSync(command, args, { encoding: 'utf8' }).stdout ?? '';

/** Also one that this terminal cannot reach, such as that of somebody who sits at the computer. */
export function isDesktopRunning(): boolean {
  const servers = output('ps', '-e', '-o', 'comm=').split('\n');
  if (servers.some((name) => /^X(?!vfb)\w*$/.test(name.trim()))) return true;

  const sessions = output('loginctl', 'list-sessions', '--no-legend').match(/^ *\S+/gm) ?? [];
  const types = sessions.map((id) => output('loginctl', 'show-session', id.trim(), '--property=Type'));
  return types.some((type) => /=(x11|wayland|mir)/.test(type));
}

async function savePicture(screen: string, path: string): Promise<void> {
  const file = readFileSync(screen);
  const read = (offset: number) => file.readUInt32BE(offset);
  const [width, height] = [read(HEADER.width), read(HEADER.height)];
  const start = read(HEADER.size) + read(HEADER.colors) * COLOR_ENTRY_BYTES;

  const pixels = Buffer.alloc(width * height * 3);
  for (let y = 0, to = 0; y < height; y++) {
    const line = start + y * read(HEADER.bytesPerLine);
    for (let x = 0; x < width; x++) {
      const pixel = file.readUInt32LE(line + x * PIXEL_BYTES);
      to = pixels.writeUIntBE(pixel & 0xff_ff_ff, to, 3);
    }
  }
  const { default: sharp } = await import('sharp');
  await sharp(pixels, { raw: { width, height, channels: 3 } }).toFile(path);
}

interface VirtualDisplay {
  /** By which programs find it. */
  name: string;
  close(): void;
}

/** Opens a screen that nobody sees, and keeps a picture of it. */
export async function openVirtualDisplay(): Promise<VirtualDisplay> {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-screen-'));
  // Detached, so that an interrupt from the terminal leaves the program its screen until it has saved.
  const server = spawn(
    'Xvfb',
    // White, since nothing draws the title bar for which the window leaves room.
    ['-displayfd', '3', '-screen', '0', SIZE, '-fbdir', folder, '-nolisten', 'tcp', '-wr'],
    {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
      detached: true,
    },
  );
  let pictureTimer: NodeJS.Timeout | undefined;
  function close(): void {
    clearInterval(pictureTimer);
    server.kill();
    rmSync(folder, { recursive: true, force: true });
  }
  process.once('exit', close);

  const report = server.stdio[3];
  if (!(report instanceof Readable)) throw new Error('The virtual display has no pipe');
  const [number] = await Promise.race([
    once(report.setEncoding('utf8'), 'data'),
    once(server, 'exit').then(() => Promise.reject(new Error('The virtual display ended at once'))),
  ]);

  const picture = join(ROOT, '.cache', `screen-${number.trim()}.png`);
  mkdirSync(join(ROOT, '.cache'), { recursive: true });
  const save = () => savePicture(join(folder, 'Xvfb_screen0'), picture).catch(() => {});
  pictureTimer = setInterval(save, PICTURE_INTERVAL_MS);

  console.log(
    `No desktop runs on this computer, so Orvane opens on a virtual display. ${relative(ROOT, picture)} is a picture of it, taken anew every few seconds.`,
  );
  return { name: `:${number.trim()}`, close };
}
