/*
 * Checks the starter and built-in designs by measuring the shapes on their livestream pages, of
 * which even the darkest must stay above a fixed brightness.
 */
import { buildBuiltInPreset } from '@shared/presets/builtIn/builtInPresets';
import { isLivestreamLayout } from '@shared/presets/layouts/layoutIds';
import { listLayoutPages } from '@shared/presets/layouts/layoutPages';
import { expect, test } from 'vitest';
import { buildStarterPresets } from './starterPresets';

/**
 * Weighs the channels of a #RRGGBB colour as Rec. 709 luma, from 0 for black to 1 for white. For
 * example, #3B4587 is 59, 69 and 135, which gives about 0.28.
 */
const brightnessOf = (fill = '') => {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => Number.parseInt(fill.slice(at, at + 2), 16));
  return (0.2126 * red + 0.7152 * green + 0.0722 * blue) / 255;
};

test("a video mixer's luma key leaves the livestream bands of every design that a church begins with", () => {
  const designs = [
    ...buildStarterPresets([]),
    ...(['song', 'scripture', 'slide'] as const).map(buildBuiltInPreset),
  ];

  for (const { name, layouts } of designs) {
    const online = listLayoutPages(layouts).filter(({ at }) => isLivestreamLayout(at.layout));
    const boxes = online.flatMap(({ nodes }) => nodes.filter(({ type }) => type === 'shape'));
    const darkest = Math.min(...boxes.map(({ fill, opacity = 1 }) => brightnessOf(fill) * opacity));
    expect(darkest, name).toBeGreaterThan(0.24);
  }
});
