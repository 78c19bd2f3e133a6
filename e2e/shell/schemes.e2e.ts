/*
 * Checks how the shell serves a custom scheme and its own pages over local HTTP. The first test
 * plays a large video in many players at once and asks for single bytes. The second makes requests
 * from outside the browser and for paths beyond the page folder, and expects each to be refused.
 */
import { writeFileSync } from 'node:fs';
import { get } from 'node:http';
import { join } from 'node:path';
import { expect } from '@playwright/test';
import { fileReply } from '@shell/common/fileReply';
import { TestMedia } from '../harness/testMedia';
import { test } from './probeTest';

test('streams a scheme with ranges, to fetch and to more players than a browser has connections', async ({
  host,
}) => {
  // Noise hardly compresses, and the low quantiser keeps it, so 20 seconds make a large file that
  // has to be streamed in parts.
  const noise = ['-f', 'lavfi', '-i', 'testsrc2=size=320x180,noise=alls=60:allf=t', '-t', '20'];
  const encoding = [
    '-preset',
    'ultrafast',
    '-qp',
    '5',
    '-pix_fmt',
    'yuv420p',
    '-g',
    '25',
    '-movflags',
    '+faststart',
  ];
  const video = await new TestMedia(host.home.path).ffmpeg('large.mp4', [...noise, ...encoding]);
  const requested = new Set<string>();
  host.shell.schemes.handle('media', (request) => {
    requested.add(request.url);
    return fileReply(video, request);
  });
  const { page } = await host.open();

  const result = await page.evaluate(async () => {
    // Chromium opens at most six HTTP/1.1 connections to one host. With eight players, streams
    // that held on to theirs would keep the last two from ever becoming playable.
    const players = Array.from({ length: 8 }, (_, index) => {
      const src = probe.toLoadableUrl(`media://library/${index}.mp4`);
      return Object.assign(document.createElement('video'), { src, preload: 'auto' });
    });
    const event = (player: HTMLVideoElement, name: string) =>
      new Promise((done) => player.addEventListener(name, done));
    await Promise.all(players.map((player) => event(player, 'canplay')));

    const [player = document.createElement('video')] = players;
    // Jumps to 18 of 20 seconds, which needs data from far into the file and leaves about two
    // seconds to play.
    player.currentTime = 18;
    await player.play();
    await event(player, 'ended');

    const url = probe.toLoadableUrl('media://library/a%20b.mp4?v=2');
    // An MP4 file starts with a four-byte size followed by the box type, so bytes 4 to 7 read
    // 'ftyp'. Status 206 confirms a partial reply.
    const response = await fetch(url, { headers: { range: 'bytes=4-7' } });
    return [response.status, await response.text()];
  });

  expect(result).toEqual([206, 'ftyp']);
  // The handler sees the original address, with its escape and query intact, and not the loadable
  // form.
  expect(requested).toContain('media://library/a%20b.mp4?v=2');
});

test('serves nothing to a stranger, and no file outside the pages', async ({ host }) => {
  writeFileSync(join(host.shell.app.getAppPath(), 'secret.txt'), 'secret');
  const { page } = await host.open();
  const port = (await (await page.reload())?.serverAddr())?.port;

  const statusFor = (headers: Record<string, string>) =>
    new Promise((resolve) => {
      get({ host: '127.0.0.1', port, path: '/probe.html', headers }, (reply) =>
        resolve(reply.resume().statusCode),
      );
    });
  // The page itself has loaded, so the refusals below do not come from a server that is down.
  await expect(page.locator('input')).toBeVisible();
  expect(await statusFor({})).toBe(403);
  expect(await statusFor({ host: 'orvane.localhost', cookie: `orvane-launch=${'0'.repeat(64)}` })).toBe(403);

  // The browser resolves a plain '..' itself, so most of these hide the slash as %2f to get the
  // dots as far as the server. The last two are a broken escape and a null byte, which must fail
  // as well.
  for (const path of ['/..%2fsecret.txt', '/%2e%2e%2fsecret.txt', '/%2e%2e/secret.txt', '/%zz', '/a%00']) {
    expect(await page.evaluate(async (url) => (await fetch(url)).ok, path), path).toBe(false);
  }
});
