/*
 * Checks what the audience sees when presets are absent, old, broken, changed or deleted. Slides
 * are put into the service and sent live with the space bar, then measured or photographed in the
 * output windows themselves. The sample service is skipped before each test, so only the test's
 * own slides are in the row. Positions are compared as parts of the window's height, and colours
 * are taken from a photograph of the output.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator } from '@playwright/test';
import {
  createSlideContent,
  createSongContent,
  createVerseContent,
} from '@shared/presets/content/contentFactories';
import type { ContentRecord } from '@shared/presets/content/contentRecord';
import { contentToPayload } from '@shared/timeline/contentToPayload';
import type { SlideKind, SlideV3 } from '@shared/timeline/slide';
import { LAPTOP, PROJECTOR } from './harness/displays';
import { expect, test } from './harness/test';
import {
  canvasNode,
  chooseOnPreset,
  closePresetManager,
  editLook,
  openPresetManager,
  presetCard,
  saveAndClose,
} from './support/editor';
import { openOutputs, photograph, STREAM_FEED, shownLayer } from './support/live';
import { lyricSlide, saveSongPreset, setService, skipSampleService } from './support/liveService';

test.use({ setup: { displays: [LAPTOP, PROJECTOR, STREAM_FEED] } });

test.beforeEach(({ app }) => skipSampleService(app));

const ESTHER_8_9 =
  "Then were the king's scribes called at that time in the third month, that is, the month Sivan, on the three and twentieth day thereof; and it was written according to all that Mordecai commanded unto the Jews, and to the lieutenants, and the deputies and rulers of the provinces which are from India unto Ethiopia, an hundred twenty and seven provinces, unto every province according to the writing thereof, and unto every people after their language, and to the Jews according to their writing, and according to their language.";

/**
 * The default id belongs to no stored preset, so such a slide has to be drawn by the built-in
 * look. Content that yields no payload gives a slide without layout or payload.
 */
function slideOf(kind: SlideKind, content: ContentRecord, presetId = 'since-deleted'): SlideV3 {
  const payload = contentToPayload(content, kind === 'songTitle' ? 'song-title' : undefined) ?? undefined;
  return { id: crypto.randomUUID(), kind, presetId, layout: payload?.layout, payload };
}

function styleOf(words: Locator) {
  return words.evaluate((element) => {
    const { fontSize, fontWeight } = getComputedStyle(element);
    // The range measures the lines of text themselves, where the element's own box could be taller
    // than its words.
    const range = document.createRange();
    range.selectNodeContents(element);
    const { top, bottom } = range.getBoundingClientRect();

    // Top and bottom are shares of the window, 0 at the upper edge and 1 at the lower, while the
    // size stays in pixels.
    return {
      size: Number.parseFloat(fontSize),
      weight: Number(fontWeight),
      top: top / innerHeight,
      bottom: bottom / innerHeight,
    };
  });
}

test('with no stored presets every kind of slide goes live, fitted, and the stream shows its twin', async ({
  app,
  page,
}) => {
  const [main, stream] = await openOutputs(app, ['MAIN', 'STREAM']);
  const hymn = { title: 'Be Thou My Vision', copyright: '© Hymn Trust', ccli: '30639' };
  await setService(
    page,
    [slideOf('songTitle', createSongContent(hymn)), lyricSlide('O Lord of my heart', 'since-deleted')],
    [
      slideOf('slide', createSlideContent({ body: 'Tea is served **today**' })),
      slideOf('verse', createVerseContent({ text: ESTHER_8_9, reference: 'Esther 8:9', version: 'KJV' })),
    ],
  );

  // Each press of the space bar goes one slide further, so the calls have to follow the order of
  // the service. Waits for both outputs, and requires the stream's words to begin in the lowest
  // third.
  async function goLiveWith(words: string): Promise<Locator> {
    await page.keyboard.press('Space');
    await expect(shownLayer(main)).toContainText(words);
    await expect(shownLayer(stream)).toContainText(words);
    expect((await styleOf(shownLayer(stream).getByText(words).first())).top).toBeGreaterThan(2 / 3);
    return shownLayer(main).getByText(words).first();
  }

  await goLiveWith(hymn.title);
  await expect(shownLayer(main)).toContainText('© Hymn Trust | CCLI: 30639 Used by Permission.');
  await app.screenshot('presets-song-title', main);

  await goLiveWith('O Lord of my heart');

  // Finds the element around the one bold word, so the weight measured is that word's and not the
  // sentence's.
  const emphasised = await goLiveWith('today');
  // The full text is compared, so asterisks left over from the markup would show up here.
  await expect(shownLayer(main)).toHaveText('Tea is served today');
  expect((await styleOf(emphasised)).weight).toBeGreaterThanOrEqual(700);

  const verse = await goLiveWith(ESTHER_8_9);
  const reference = await styleOf(shownLayer(main).getByText('Esther 8:9'));
  // The long verse must end above its reference. It is measured repeatedly, so it may still be
  // settling when first looked at.
  await expect.poll(async () => (await styleOf(verse)).bottom).toBeLessThan(reference.top);
  // Fitting so long a verse into the stream's strip may shrink it, but not below 24 pixels.
  expect((await styleOf(shownLayer(stream).getByText(ESTHER_8_9))).size).toBeGreaterThanOrEqual(24);
  await app.screenshot('presets-verse', main);
  await app.screenshot('presets-verse-stream', stream);
});

test('an old-format file is backed up, migrated and drawn, and a broken one harms nothing', async ({
  app,
}) => {
  const old = { name: 'Notices', styles: [{ x: 192, y: 540, width: 1536, height: 432, fontSize: 71 }] };
  const inData = (...path: string[]) => join(app.dataFolder, ...path);
  // The files must be in place before the program starts, so the launch comes after them.
  mkdirSync(inData('presets'));
  writeFileSync(inData('presets', 'notices.json'), JSON.stringify(old));
  writeFileSync(inData('presets', 'broken.json'), 'not JSON');

  const page = await app.launch();
  const [main] = await openOutputs(app, ['MAIN']);
  await setService(page, [slideOf('slide', createSlideContent({ body: 'Tea is served' }), 'notices')]);
  await page.keyboard.press('Space');

  const drawn = await styleOf(shownLayer(main).getByText('Tea is served'));
  expect(drawn.size).toBe(71);
  // The old box starts at 540 of 1080, which is 0.5, and ends at 540 + 432 = 972, which is 0.9.
  // The words have to lie inside it.
  expect(drawn.top).toBeGreaterThanOrEqual(0.5);
  expect(drawn.bottom).toBeLessThanOrEqual(0.9);
  // The backup holds the old content unchanged, in a folder of its own.
  expect(JSON.parse(readFileSync(inData('presets_legacy', 'notices_1.0.json'), 'utf8'))).toEqual(old);
  expect(readFileSync(inData('presets', 'broken.json'), 'utf8')).toBe('not JSON');
});

test("the output follows when a live song's preset is changed, edited and deleted", async ({ app, page }) => {
  // Saved first, so it becomes the default for songs, which the last step of this test depends on.
  await saveSongPreset(page, 'red', { fill: '#C00000' });
  const [main] = await openOutputs(app, ['MAIN']);
  // Saved after the first preset has become the default for songs.
  await saveSongPreset(page, 'blue', { fill: '#0000C0' });
  await openPresetManager(page);
  await expect(presetCard(page, 'red')).toContainText('Default for songs');
  await expect(presetCard(page, 'blue')).toBeVisible();
  await closePresetManager(page);
  // Takes the colour near the upper left corner, away from the words. The preset's #C00000 is read
  // as 192, 0, 0, since C0 is 192.
  const background = async () => (await photograph(main)).colorAt(0.02, 0.02);

  await setService(page, [lyricSlide('Amazing grace', 'red')]);
  await page.keyboard.press('Space');
  await expect.poll(background).toEqual([192, 0, 0]);

  await page.evaluate(() => {
    const { timeline } = __unifiedStore();
    return timeline.changeTimelinePreset(timeline.timelineOrder, 'blue');
  });
  await expect.poll(background).toEqual([0, 0, 192]);
  await expect(shownLayer(main)).toHaveText('Amazing grace');

  await openPresetManager(page);
  await editLook(page, 'blue');
  // A click near the rectangle's corner picks the background and not the words lying over it.
  await canvasNode(page, 'Rectangle').click({ position: { x: 20, y: 20 } });
  await page.keyboard.press('Delete');
  // Read at once and not polled: an edit that is not yet saved must leave the live output alone.
  expect(await background()).toEqual([0, 0, 192]);
  await saveAndClose(page);
  // With its rectangle gone the preset has no fill, and the output is black there.
  await expect.poll(background).toEqual([0, 0, 0]);

  await chooseOnPreset(page, 'blue', 'Delete');
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  // The slide still names the deleted preset, so it falls back to red, the default for songs, and
  // keeps its words.
  await expect.poll(background).toEqual([192, 0, 0]);
  await expect(shownLayer(main)).toHaveText('Amazing grace');
});
