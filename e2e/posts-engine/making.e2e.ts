/*
 * Holds a short service, lets it end in silence and checks the posts that reach the test cloud.
 * The tests share one course: set up posts in the cloud, open a signed-in page with a movable
 * clock, run `holdService`, then `fallSilent`. The transcript is written straight to disk, while
 * the slides go through the program itself. What differs is the trouble put in between: a writer
 * who answers wrongly, a lost network, a second computer or a crash.
 */
import { cpSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { at, speech, verse, writeSession } from '@backend/services/sessionTranscripts/testing/writeSession';
import type { DevCloud } from '@devcloud/DevCloud';
import type { Page } from '@playwright/test';
import { zonedParts } from '@shared/utils/zonedTime';
import sharp from 'sharp';
import type { App } from '../harness/App';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';
import { turnOnPosts } from '../support/posts';
import { goOnTo, presentPsalmAndSong } from './sampleSunday';

const MINUTE_MS = 60_000;
/**
 * For the waits on work that begins after the service: writing, drawing and uploading run in real
 * time, which the page's clock does not hasten.
 */
const SOON = { timeout: 90_000 };

// Triples the time limit for the tests in this file.
test.slow();

const HOPE = 'Hope does not let go of you when the night gets long.';
const DOOR = 'Grace finds you long before you ever find the door.';
const TABLE = 'Somebody at your table needs a kind word this week.';

/** Signs in on a page whose clock the journey can move from its first line on. */
async function openPage(app: App, cloud: DevCloud): Promise<Page> {
  const page = await app.launch();
  // Starts at the present time so that the page agrees with the transcript, whose times are also
  // counted from now.
  await page.clock.install({ time: new Date() });
  return signInQuickly(app, cloud);
}

/** Holds a service of half an hour: a psalm, a song, and a sermon that was listened to. Nothing is left on the screens. */
async function holdService(app: App, page: Page): Promise<void> {
  // `at(0)` is the moment, in milliseconds, from which transcript times count. The difference in
  // seconds places the speech relative to now: `start + 300` is five minutes from here.
  const start = (Date.now() - at(0)) / 1000;
  await presentPsalmAndSong(page);
  await goOnTo(page, 'Stay for coffee');
  // The last words fall 1210 seconds in, well inside the half hour that the clock is moved below.
  // The song line and the sentence after the verse are there to be kept from the writer.
  writeSession(join(app.dataFolder, 'session-transcripts'), start, [
    speech(start + 300, 'Amazing grace how sweet the sound that saved a wretch like me.'),
    speech(start + 600, HOPE),
    speech(start + 660, DOOR),
    verse(start + 900, 'Romans 5:8'),
    speech(start + 905, 'But God shows his own love for us in this way.'),
    speech(start + 1200, TABLE),
    speech(start + 1210, 'Amen.'),
  ]);
  // Done before the clock is moved, so that a slow browser start does not use up the time allowed
  // for the posts.
  await warmOven(page);
  await page.clock.fastForward(30 * MINUTE_MS);
  // A slide after the half hour, so that the silence which ends the service is counted from here
  // and not from the first songs.
  await goOnTo(page, 'Go in peace');
  await page.waitForTimeout(1000);
}

/** On a busy machine the browser that draws the pictures takes long to start. */
async function warmOven(page: Page): Promise<void> {
  const size = { width: 1080, height: 1350 };
  const presetData = {
    id: 'warm-up',
    name: 'warm-up',
    nodes: [],
    canvasBackground: '#000000',
    canvasSize: size,
  };
  // Each failed try is repeated as a whole until a picture of the needed size comes back. Its
  // content does not matter, so the preset is empty.
  await expect(async () => {
    const reply = await page.evaluate((request) => window.appAPI.captureThumbnailBuffer(request), {
      presetData,
      ...size,
    });
    expect(reply.ok).toBe(true);
  }).toPass({ timeout: 240_000 });
}

/** After so long without a slide the service is over. */
const fallSilent = (page: Page) => page.clock.fastForward(46 * MINUTE_MS);

test('a service that was listened to becomes a week of pictures, of which the writer never saw a lyric or a verse', async ({
  app,
  cloud,
}) => {
  const { postsOf } = turnOnPosts(cloud, { hasStories: true });
  const page = await openPage(app, cloud);
  await holdService(app, page);
  await fallSilent(page);

  await expect.poll(() => postsOf().filter(({ picture }) => picture).length, SOON).toBeGreaterThan(3);
  for (const { picture, id } of postsOf()) {
    // Posts may still be waiting for their picture, as the poll asks only for more than three that
    // have one.
    if (!picture) continue;
    const { format, width } = await sharp(picture.bytes).metadata();
    expect([format, width]).toEqual(['jpeg', 1080]);
    mkdirSync('.cache/screenshots', { recursive: true });
    await sharp(picture.bytes).toFile(`.cache/screenshots/${id}.jpg`);
  }

  // The bodies of all requests to the writer are searched together. The three positive checks come
  // first, as the last one would also pass if nothing had been sent.
  const asked = cloud.requests.filter(({ path }) => path.includes('social-posts')).map(({ body }) => body);
  expect(asked.join()).toContain(HOPE);
  expect(asked.join()).toContain('Amazing Grace');
  expect(asked.join()).toContain('Psalm 121:1-2');
  // One piece each of the song, the psalm and the Romans verse. Titles and references may be sent,
  // but not these words.
  expect(asked.join()).not.toMatch(/sweet the sound|mine eyes|shows his own love/i);
});

test('what the writer sends is held to the songs and to what was said', async ({ app, cloud }) => {
  const { postsOf } = turnOnPosts(cloud);
  const post = (type: string, sourceId: string, caption: string, more = {}) => ({
    type,
    sourceId,
    caption,
    altText: 'Words over hills.',
    ...more,
  });
  // An answer with faults: the first and third captions quote the song, and the second post turns
  // the sentence round by dropping its "not".
  cloud.services.postWriter.answerWeek({
    success: true,
    posts: [
      post('song', 's1', 'How sweet the sound that saved us.', { pictureLine: 'We sang Amazing Grace' }),
      post('quote', 'q1', 'For a long night.', { quoteText: HOPE.replace('does not let', 'does let') }),
      post('quote', 'q2', 'That saved a wretch like me.'),
    ],
    alternates: [post('quote', 'q3', 'Who is it?')],
    dropped: { byRule: {} },
  });
  const page = await openPage(app, cloud);
  await holdService(app, page);
  await fallSilent(page);

  const feed = () => postsOf().filter(({ id }) => id.includes('-post-') && !id.endsWith('recap'));
  // HOPE must appear as it was spoken, with the "not" that the answer left out. TABLE must appear
  // too, though the answer never writes its words out.
  await expect
    .poll(() => feed().map(({ pictureText }) => pictureText), SOON)
    .toEqual(expect.arrayContaining([HOPE, TABLE]));
  expect(
    feed()
      .map(({ caption }) => caption)
      .join(),
  ).not.toMatch(/sweet the sound|a wretch like me/i);
});

test('a service that ends without a network gets its posts later, in the church’s own days, and only once', async ({
  app,
  cloud,
  addComputer,
}) => {
  // Fourteen hours ahead of UTC, so noon there is 22:00 UTC on the day before. Times worked out in
  // another zone would show a different hour.
  const zone = 'Pacific/Kiritimati';
  const { postsOf } = turnOnPosts(cloud, { timeZone: zone });
  const page = await openPage(app, cloud);
  await holdService(app, page);
  // Cut off before the silence, so that the service ends while there is no network.
  await app.goOffline();
  await fallSilent(page);
  await page.waitForTimeout(2000);
  expect(postsOf()).toEqual([]);

  await app.comeOnline();
  await expect.poll(() => postsOf().length, SOON).toBeGreaterThan(2);
  // The count above has to come first, because `every` is also true of an empty list.
  await expect.poll(() => postsOf().every(({ picture }) => picture), SOON).toBe(true);
  expect(postsOf().every(({ dueAt }) => zonedParts(Date.parse(dueAt), zone).hour === 12)).toBe(true);
  const ids = postsOf().map(({ id }) => id);

  // It has kept the same service.
  const other = await addComputer();
  // The second computer gets the record without having held the service, so it has the same reason
  // to make posts.
  cpSync(join(app.dataFolder, 'service-records'), join(other.dataFolder, 'service-records'), {
    recursive: true,
  });
  await signInQuickly(other, cloud, { seat: 'youth' });
  // Its own request about a service shows that it looked before making anything. Without this
  // wait, the unchanged list could just mean that it had not begun.
  const isAsked = () =>
    cloud.requests.some(({ line, path }) => line === other.line && path.includes('serviceId='));
  await expect.poll(isAsked, SOON).toBe(true);
  await other.page.waitForTimeout(1000);
  expect(postsOf().map(({ id }) => id)).toEqual(ids);
});

test('a week whose making a crash cuts off is finished at the next start, with no post twice', async ({
  app,
  cloud,
}) => {
  const { postsOf } = turnOnPosts(cloud, { hasStories: true });
  const page = await openPage(app, cloud);
  await holdService(app, page);
  // The upload of pictures gets no answer, which holds the work at a point where posts exist but
  // the week is not finished.
  cloud.faults.add('PUT /api/teams/{teamId}/sunday-posts/{postId}/picture', { instead: 'silence' });
  await fallSilent(page);
  // Looks every 50 ms so that the kill follows closely on the first post.
  await expect.poll(() => postsOf().length, { ...SOON, intervals: [50] }).toBeGreaterThan(0);
  await app.kill();
  const begun = postsOf().map(({ id }) => id);
  // No story may exist yet, so those seen later must come from the second start.
  expect(begun.filter((id) => id.includes('story'))).toEqual([]);

  // Lifted before the new launch, or the uploads would hang again.
  cloud.faults.clear();
  await warmOven(await app.launch());
  await expect.poll(() => postsOf().filter(({ id }) => id.includes('story')).length, SOON).toBeGreaterThan(1);
  await expect.poll(() => postsOf().every(({ picture }) => picture), SOON).toBe(true);
  const feed = postsOf().filter(({ id }) => !id.includes('story'));
  // The posts begun before the crash must keep their ids and not be replaced.
  expect(feed.map(({ id }) => id)).toEqual(expect.arrayContaining(begun));
  // A post made twice under another id would repeat its text, and the set would then be smaller
  // than the list.
  expect(new Set(feed.map(({ pictureText }) => pictureText)).size).toBe(feed.length);
});
