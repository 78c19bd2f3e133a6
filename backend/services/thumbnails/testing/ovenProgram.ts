/*
 * Builds a thumbnail program for tests, with real handlers, oven and preset library over a fake
 * shell. Requests that the oven sends to its page collect in one list, from which they are handed
 * out in the order of sending. The test answers each of them through its `reply`, which goes back
 * in over the fake messaging as if the page had sent it.
 */
import { presetLibraryIn } from '@backend/db/presetDb/testing/presetLibraryIn';
import { OvenHandler } from '@backend/ipc/handlers/OvenHandler';
import { ThumbnailHandler } from '@backend/ipc/handlers/ThumbnailHandler';
import { fakeProgram } from '@backend/testing/fakeProgram';
import { tempFolder } from '@backend/testing/tempFolder';
import { currentAppPagePolicy } from '@backend/windows/mainWindowLoader';
import type { CaptureRequest } from '@shared/thumbnails/capture';
import type { FakeWindow } from '@shell/testing/FakeWindow';
import sharp from 'sharp';
import { onTestFinished, vi } from 'vitest';
import { OvenWindow } from '../oven/OvenWindow';
import { ThumbnailService } from '../ThumbnailService';

/** The real channels, oven and library over a fake shell. The test plays the oven's page. */
export async function ovenProgram(presets: Record<string, unknown> = {}) {
  const program = fakeProgram();
  const { shell, registry } = program;
  const library = presetLibraryIn(tempFolder(), presets);
  await library.initialize();
  await library.syncFromFileSystemOnce();

  // Serves as the bytes of each still. The size reported with it comes from the capture, not from
  // these 16 by 9 pixels.
  const png = await sharp({ create: { width: 16, height: 9, channels: 3, background: 'teal' } })
    .png()
    .toBuffer();
  const ovenWindows: FakeWindow[] = [];
  const requests: { window: FakeWindow; request: CaptureRequest }[] = [];
  // The sender must be the window's own `webContents`, because the oven recognises its page by
  // identity.
  const post = (window: FakeWindow, channel: string, ...args: unknown[]) =>
    shell.messaging.deliver({ sender: window.webContents, senderFrame: null }, channel, args);

  function create(): FakeWindow {
    const window = shell.windows.create({ width: 1920, height: 1080 });
    window.webContents.url = 'file:///app/renderer-dist/index.html#/preset-oven';
    // Loading reports the page as ready, so a test need not send that message itself.
    window.loadFile.mockImplementation(async () => post(window, 'oven:page-ready'));
    // Gives no more than the window can show: one of 1280 by 720, asked for 1920 by 1080 at scale
    // 1, answers 1280 by 720, which the oven refuses as a mismatch.
    window.webContents.capturePage.mockImplementation(async (area) => {
      const { width, height } = window.getContentSize();
      return { png, width: Math.min(width, area.width), height: Math.min(height, area.height) };
    });
    window.webContents.send.mockImplementation((channel, request) => {
      if (channel === 'oven:render-request') requests.push({ window, request: request as CaptureRequest });
    });

    ovenWindows.push(window);
    return window;
  }

  const pagePolicy = currentAppPagePolicy(shell.app);
  // Replacing `create` alone leaves the rest of the fake shell in place, while each window the
  // oven opens is prepared and recorded.
  const oven = new OvenWindow({ shell: { ...shell, windows: { ...shell.windows, create } }, pagePolicy });
  const thumbnails = new ThumbnailService(library, oven);
  // Runs after a failed test too, so that no idle timer or queued capture outlives it. It also
  // means that this function has to be called from within a running test.
  onTestFinished(() => oven.stop());
  registry.register(new OvenHandler(oven));
  registry.register(new ThumbnailHandler(thumbnails, oven, program));
  registry.initialize();

  /** The next request that the oven's page is sent, with the means to answer it. */
  async function nextRequest() {
    // Polls, because a request is sent only once the queue and the window's start have had their
    // turn. Taking it off the list means that no request is handed out twice.
    const { window, request } = await vi.waitUntil(() => requests.shift(), { interval: 1 });
    const reply = (channel: string, ...args: unknown[]) => post(window, channel, request.requestId, ...args);
    return { ...request, window, reply };
  }

  return { ...program, library, oven, thumbnails, ovenWindows, nextRequest, png };
}
