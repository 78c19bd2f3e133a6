/*
 * Follows videos through the queue that prepares them after import, from the frame-rate question
 * to the finished files. The tests build clips with ffmpeg, drop them on the library and read the
 * outcome from three places: the card, the item's manifest and the file itself as ffprobe sees it.
 * Between them they cover conversion, a remembered answer, a killed job, unusual sources, a failed
 * job and a refused import. A master must equal its source until a conversion is complete, and go
 * on doing so when the conversion fails.
 */
import { existsSync, readFileSync, statSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import { libraryCard, libraryPanel, openTab } from '../support/browser';
import { skipSampleService } from '../support/liveService';
import { connectScreen } from '../support/screens';
import { addToLibrary, expectSettled, fastClip, ffprobe, itemIds, pixelAt, QUEUE_WAIT } from './videoLibrary';

// One wait on the queue may take up to 120 seconds, and several tests make more than one.
test.describe.configure({ timeout: 240_000 });
test.beforeEach(({ app }) => skipSampleService(app));

test('a 60 fps clip is converted to 30 with its sound, or kept, as the operator answers', async ({
  app,
  media,
}) => {
  const page = await app.launch();
  const question = page.getByRole('dialog', { name: 'This video is 60 frames per second' });

  const camera = await fastClip(media, 'camera.mov', { size: '1440x810', audio: 'pcm_s16le' });
  const converted = await addToLibrary(app, camera, 'Convert to 30');
  await expect(libraryCard(page, 'camera.mov')).toContainText('Preparing');

  // No answer is passed, so addToLibrary returns with the question still open, and the checkbox
  // can be ticked before the button is pressed.
  const kept = await addToLibrary(app, await fastClip(media, 'kept.mp4'));
  await question.getByRole('checkbox', { name: 'Remember my choice' }).check();
  await app.screenshot('video-fps-question');
  await question.getByRole('button', { name: 'Keep 60' }).click();

  // Nobody answers for this clip. Its keep60 below can come only from the remembered choice.
  const unasked = await addToLibrary(app, await fastClip(media, 'unasked.mp4', { seconds: 1 }));
  for (const item of [kept, unasked]) {
    await expectSettled(item, 'compliant');
    expect(item.normalize()?.fpsChoice).toBe('keep60');
  }
  // Two seconds at 60 frames a second are 120 frames; the converted clip below has 60 for the same
  // two seconds.
  expect(ffprobe(kept.master()).frames).toBe(120);

  await expectSettled(converted, 'done');
  await expect(libraryCard(page, 'camera.mov')).not.toContainText('Preparing');
  expect(ffprobe(converted.master())).toMatchObject({
    codecs: ['h264', 'aac'],
    size: '1440x810',
    frames: 60,
    seconds: expect.closeTo(2, 1),
  });

  // The list is exact, so a camera.mov master or a temporary file left beside the new one would
  // fail here. It is polled because the proxy and thumbnail need not be there as soon as the state
  // is done.
  await expect
    .poll(converted.files, QUEUE_WAIT)
    .toEqual(['item.json', 'original.mp4', 'proxy720.mp4', 'thumb4.webp']);
  expect(ffprobe(converted.path('proxy720.mp4'))).toMatchObject({
    codecs: ['h264', 'aac'],
    size: '1280x720',
    frames: 60,
  });
});

test('no job starts while live, and one that is killed halfway is done again', async ({ app, media }) => {
  await app.launch();
  // Started now and awaited later, so that the import runs meanwhile. The queue rests for 20
  // seconds after a start; at 28 seconds of page time a job would have begun if being live did not
  // hold it back.
  const queueIsDue = app.page.waitForFunction(() => performance.now() > 28_000, null, QUEUE_WAIT);
  await connectScreen(app, PROJECTOR, 'Audience screen');

  const source = await fastClip(media, 'long.mp4', { size: '1280x720', seconds: 8 });
  const item = await addToLibrary(app, source, 'Convert to 30');
  const output = item.path('.normalize-master.mp4');

  await queueIsDue;
  expect([item.normalize()?.state, existsSync(output)]).toEqual(['pending', false]);

  await app.unplug(PROJECTOR);
  // Asked for often: the job may be done in two seconds.
  await expect
    .poll(() => libraryCard(app.page, 'long.mp4').textContent(), QUEUE_WAIT)
    .toMatch(/Preparing \d+%/);
  // The temporary output is the sign that encoding is under way, which makes the kill land in the
  // middle of a job.
  await expect.poll(() => existsSync(output), QUEUE_WAIT).toBe(true);
  await app.kill();
  expect(readFileSync(item.master()).equals(readFileSync(source))).toBe(true);

  await app.launch();
  await expectSettled(item, 'done');
  // Eight seconds at 30 frames a second are 240 frames, so the job ran to its end the second time,
  // and the half-written output is gone.
  expect([ffprobe(item.master()).frames, existsSync(output)]).toEqual([240, false]);
});

test('a transparent video keeps its alpha, and odd ones come out plain and upright', async ({
  app,
  media,
}) => {
  await app.launch();

  // Red fills the left 160 columns and the padding on the right is fully transparent. Sampling at
  // 0.25 (column 80) and 0.75 (column 240) therefore hits one opaque and one clear pixel.
  const overlay = await media.ffmpeg('overlay.webm', [
    ...['-f', 'lavfi', '-i', 'color=red:size=160x180:rate=60,format=rgba,pad=320:180:0:0:black@0'],
    ...['-t', '1', '-c:v', 'libvpx-vp9', '-pix_fmt', 'yuva420p', '-deadline', 'realtime'],
  ]);
  // Three oddities in one file: ten-bit colour, an odd height of 181 and sound that outlasts the
  // picture by half a second. The result must still have 2 * 25 = 50 frames.
  const deep = await media.ffmpeg('deep.webm', [
    ...[
      '-f',
      'lavfi',
      '-i',
      'color=blue:size=322x181:rate=25:duration=2',
      '-f',
      'lavfi',
      '-i',
      'sine=duration=2.5',
    ],
    ...['-c:v', 'libvpx-vp9', '-pix_fmt', 'yuv420p10le', '-deadline', 'realtime', '-c:a', 'libopus'],
  ]);
  // The pixels stay 320x180 and only the metadata says to turn them, so a master of 180x320 proves
  // that the rotation was carried out.
  const sideways = await media.ffmpeg('phone.mp4', [
    ...['-i', await fastClip(media, 'level.mp4'), '-c', 'copy', '-metadata:s:v', 'rotate=90'],
  ]);

  const subtitles = join(app.home.path, 'lyrics.srt');
  writeFileSync(subtitles, '1\n00:00:01,000 --> 00:00:09,000\nAmen\n');
  // The picture starts 0.7 seconds late and the subtitle runs on to second 9. Neither may stretch
  // the result: filling the gap alone would add 21 frames to the expected 60.
  const late = await media.ffmpeg('late.mkv', [
    ...['-itsoffset', '0.7', '-i', await fastClip(media, 'early.mp4'), '-i', subtitles],
    ...['-map', '0', '-map', '1', '-c', 'copy', '-c:s', 'srt'],
  ]);

  const transparent = await addToLibrary(app, overlay);
  const tenBit = await addToLibrary(app, deep);
  const phone = await addToLibrary(app, sideways, 'Convert to 30');
  const lateStart = await addToLibrary(app, late, 'Convert to 30');

  await expectSettled(transparent, 'done');
  expect(ffprobe(transparent.master())).toMatchObject({ codecs: ['vp9'], frames: 30 });
  expect(pixelAt(transparent.master(), 0.25)[3]).toBeGreaterThan(250);
  expect(pixelAt(transparent.master(), 0.75)[3]).toBeLessThan(5);
  await expect.poll(transparent.files).toEqual(['item.json', 'original.webm', 'thumb4.webp']);

  await expectSettled(tenBit, 'done');
  expect(ffprobe(tenBit.master())).toMatchObject({
    codecs: ['h264', 'aac'],
    pixelFormat: 'yuv420p',
    frames: 50,
  });
  expect(pixelAt(tenBit.master())[2]).toBeGreaterThan(230);

  await expectSettled(phone, 'done');
  expect(ffprobe(phone.master()).size).toBe('180x320');

  await expectSettled(lateStart, 'done');
  // Sound and picture don't begin in the same instant, which may cost or give a frame.
  expect(Math.abs(ffprobe(lateStart.master()).frames - 60)).toBeLessThan(2);
});

test('a video whose sound cannot be converted is left as it is, and says so', async ({ app, media }) => {
  const page = await app.launch();
  const source = await fastClip(media, 'surround.mp4', { audio: 'ac3' });
  const item = await addToLibrary(app, source, 'Convert to 30');

  await expect(libraryCard(page, 'surround.mp4')).toContainText("Couldn't optimize", QUEUE_WAIT);
  await app.screenshot('video-not-optimized');

  // Read directly, because expectSettled demands a null failReason.
  expect(item.normalize()).toMatchObject({ state: 'failed', failReason: 'audio-lost', attempts: 2 });
  expect(readFileSync(item.master()).equals(readFileSync(source))).toBe(true);
  // The worker saw it before encoding anything, so no silent file was ever offered.
  expect((await page.evaluate(() => getRecentLogs())).join()).not.toContain('Normalize commit refused');
});

test('a video that was cut short is refused, and nothing of it is kept', async ({ app, media }) => {
  const page = await app.launch();
  const files = [
    await media.video('half.mp4', { seconds: 6 }),
    await media.video('half.webm', { seconds: 6 }),
  ];
  for (const file of files) truncateSync(file, Math.round(statSync(file).size / 2));

  await openTab(page, 'Media');
  for (const file of files) {
    // Dropped by hand, as addToLibrary would wait for a new item that never comes.
    await app.desktop.dropFiles(libraryPanel(page), [file]);
    await expect(page.getByText('This video format cannot play in Orvane')).toBeVisible();
    expect(itemIds(app)).toEqual([]);

    // The reload clears the message, so the second file has to raise its own.
    await page.reload();
    await openTab(page, 'Media');
  }
});
