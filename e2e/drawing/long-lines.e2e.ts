import { createSlideContent, createSongContent } from '@shared/presets/content/contentFactories';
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
  expect((await text()).fontSize).toBeLessThan(DESIGNED_SIZE);

  await draw(`${EIGHTY_FIVE_LETTERS}\nGod in three Persons`);
  await expect.poll(async () => (await text()).lines.length).toBe(4);
  expect(await text()).toMatchObject({ fontSize: DESIGNED_SIZE });
  expect((await text()).lines.join(' ')).toBe(`${EIGHTY_FIVE_LETTERS} God in three Persons`);
  await app.screenshot('drawing-long-line');
});

test('a title shrinks before its word would break', async ({ page }) => {
  const title = 'Weihnachtsgottesdienst';
  await drawContent(page, 'slide', 'title', createSlideContent({ title }));

  await expect.poll(async () => (await drawnText(page, 'slide-slide-title')).lines).toEqual([title]);
});
