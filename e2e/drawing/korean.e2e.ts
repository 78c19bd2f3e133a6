/*
 * Checks where Korean and Chinese verses break when the built-in scripture design draws them.
 */
import { createVerseContent } from '@shared/presets/content/contentFactories';
import { expect, test } from '../harness/test';
import { drawContent, drawnText } from './drawnText';
import { installCanvasProbe } from './installCanvasProbe';

const KOREAN =
  '하나님이 세상을 이처럼 사랑하사 독생자를 주셨으니 이는 그를 믿는 자마다 멸망하지 않고 영생을 얻게 하려 하심이라';
const CHINESE = '神爱世人甚至将他的独生子赐给他们叫一切信他的不至灭亡反得永生'.repeat(2);

test('Korean breaks between its words, and Chinese wherever a line is full', async ({ app, page }) => {
  await installCanvasProbe(page);
  const draw = (text: string) =>
    drawContent(page, 'scripture', 'verse', createVerseContent({ text, reference: 'John 3:16' }));
  const lines = async () => (await drawnText(page, 'scripture-verse')).lines;

  await draw(KOREAN);
  // Waits until the verse has wrapped, as a single line would prove nothing about breaks.
  await expect.poll(lines).not.toHaveLength(1);
  // A word cut by a line break would appear here as two pieces.
  expect((await lines()).flatMap((line) => line.split(' '))).toEqual(KOREAN.split(' '));
  await app.screenshot('drawing-korean');

  await draw(CHINESE);
  await expect.poll(async () => (await lines()).join('')).toBe(CHINESE);
  const lengths = (await lines()).map((line) => line.length);
  // The last line may be short, so it is left out of the minimum.
  expect(Math.max(...lengths) - Math.min(...lengths.slice(0, -1))).toBeLessThan(2);
});
