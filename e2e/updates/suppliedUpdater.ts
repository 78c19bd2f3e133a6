// Loaded by the program in place of an installer's own updater. What it is asked to install, it only notes.
import { createHash } from 'node:crypto';
import { Emitter } from '../../shell/common/Emitter.ts';
import type { ShellUpdater, UpdaterEvents } from '../../shell/updater.ts';

const events = new Emitter<UpdaterEvents>();
let feed = '';
let ready = '';

/**
 * Reads the file as a stream and hashes each chunk, but stores nothing. A wrong checksum throws,
 * so checkForUpdates fails before it sets ready or reports the download as finished.
 */
async function download(path: string, sha512: string | undefined): Promise<void> {
  const response = await fetch(`${feed}/${path}`);
  const total = Number(response.headers.get('Content-Length'));
  const hash = createHash('sha512');
  let transferred = 0;

  for await (const chunk of response.body ?? []) {
    hash.update(chunk);
    transferred += chunk.length;
    // With 500 of 2000 bytes this gives 25. A missing Content-Length makes total 0, and the bytes
    // so far take its place, which gives 100 instead of a division by zero.
    const percent = (transferred / (total || transferred)) * 100;
    events.emit('download-progress', { percent, transferred, total, bytesPerSecond: 1_000_000 });
  }
  if (hash.digest('base64') !== sha512) throw new Error('sha512 checksum mismatch');
}

export const updater: ShellUpdater = Object.assign(events, {
  configure(feedUrl: string) {
    feed = feedUrl;
  },

  async checkForUpdates() {
    events.emit('checking-for-update');
    const response = await fetch(`${feed}/latest.yml`);
    if (!response.ok) {
      events.emit('update-not-available');
      return { isUpdateAvailable: false };
    }

    // Reads the feed as flat "key: value" lines: "version: 9.0.0" becomes the field version with
    // the value 9.0.0.
    const fields = Object.fromEntries((await response.text()).split('\n').map((line) => line.split(': ', 2)));
    events.emit('update-available', fields.version);
    await download(fields.path, fields.sha512);
    ready = fields.version;
    events.emit('update-downloaded', ready);
    return { isUpdateAvailable: true };
  },

  // As on Windows, an installer has no patience with a program that still runs.
  quitAndInstall() {
    // Written before the kill, since nothing runs after SIGKILL. The update test counts these
    // lines.
    console.error(`[install] ${ready}`);
    process.kill(process.pid, 'SIGKILL');
  },

  setInstallsOnQuit() {},
});
