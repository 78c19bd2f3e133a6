/*
 * Checks how the built-in designs fit text that is too long for its box, by shrinking it or by
 * wrapping it. Each test draws through the canvas probe and polls, because the text may be fitted
 * some time after the draw call returns.
 */
import { createSlideContent, createSongContent } from '@shared/presets/content/contentFactories';
import { SMALLEST_FONT_SIZE } from '@shared/presets/node';
import { expect, test } from '../harness/test';
import { drawContent, drawnText } from './drawnText';
import { installCanvasProbe } from './installCanvasProbe';

/** What the built-in song design sets its words in. */
const DESIGNED_SIZE = 86;
const FORTY_SEVEN_LETTERS = 'Amazing grace how sweet the sound that saved us';
const EIGHTY_FIVE_LETTERS =
  'Holy, Holy, Holy! Lord God Almighty! Early in the morning our song shall rise to Thee';

test.beforeEach(({ page }) => installCanvasProbe(page));

test('a long lyric line stays in one piece while it can be read, and else wraps', async ({ app, page }) => {
  const draw = (lyrics: string) =>
    drawContent(page, 'song', 'lyrics', createSongContent({ title: '', lyrics }));
  const text = () => drawnText(page, 'song-song-lyrics');

  await draw(FORTY_SEVEN_LETTERS);
  await expect.poll(async () => (await text()).lines).toEqual([FORTY_SEVEN_LETTERS]);
  // The line fits in one piece only because it was set smaller than designed.
  expect((await text()).fontSize).toBeLessThan(DESIGNED_SIZE);

  await draw(`${EIGHTY_FIVE_LETTERS}\nGod in three Persons`);
  await expect.poll(async () => (await text()).lines.length).toBe(4);
  // Too long to stay in one piece, the text wraps at its full designed size instead of being
  // shrunk as well.
  expect(await text()).toMatchObject({ fontSize: DESIGNED_SIZE });
  expect((await text()).lines.join(' ')).toBe(`${EIGHTY_FIVE_LETTERS} God in three Persons`);
  await app.screenshot('drawing-long-line');
});

test('a title shrinks before its word would break', async ({ page }) => {
  const title = 'Weihnachtsgottesdienst';
  await drawContent(page, 'slide', 'title', createSlideContent({ title }));

  // A broken word would give two entries, so one entry equal to the title shows that it stayed
  // whole.
  await expect.poll(async () => (await drawnText(page, 'slide-slide-title')).lines).toEqual([title]);
});

test("a list of notices stays in the livestream's band, however long it is", async ({ app, page }) => {
  const draw = (count: number) => {
    const body = Array.from({ length: count }, (_, index) => `${index + 1} October: coffee in the hall`).join(
      '\n',
    );
    return drawContent(page, 'slide', 'body-livestream', createSlideContent({ title: 'Notices', body }));
  };
  // Matches the end of the id, whatever prefix the layout puts before it.
  const box = page.locator('#canvas-probe [data-node-id$="slide-body"]');
  const isInside = () =>
    box.evaluate((element) => {
      const range = document.createRange();
      range.selectNodeContents(element.querySelector('[data-text-content]') ?? element);
      const [words, room] = [range.getBoundingClientRect(), element.getBoundingClientRect()];
      // The height check keeps an empty box from passing, and the extra pixel allows for rounding
      // in the measured edges.
      return words.height > 0 && words.bottom <= room.bottom + 1 && words.right <= room.right + 1;
    });
  const fontSize = () =>
    box
      .locator('[data-text-content]')
      .evaluate((words) => Number.parseFloat(getComputedStyle(words).fontSize));

  await draw(8);
  await expect.poll(isInside).toBe(true);
  // Eight notices must fit without falling to the smallest size.
  expect(await fontSize()).toBeGreaterThan(SMALLEST_FONT_SIZE);
  await app.screenshot('drawing-notices');

  // With thirty, only staying inside the box is required; no size is checked.
  await draw(30);
  await expect.poll(isInside).toBe(true);
  await app.screenshot('drawing-notices-30');

  await draw(6);
  await expect.poll(fontSize).toBe(SMALLEST_FONT_SIZE);
  await app.screenshot('drawing-notices-6');
});
