/*
 * Checks that near-equal and fully transparent fills are dropped, partial alpha is ignored and the
 * canvas background comes last.
 */
import { textNode } from '@shared/presets/testing/presetOf';
import { expect, it } from 'vitest';
import { designPalette } from './designPalette';

it('lists each visible colour of a design once', () => {
  // #FE0101 differs from #f00 by one per channel.
  const fills = ['#f00', '#FE0101', '#00FF0000', '#0000FF80', 'rgba(1, 2, 3, 0)', 'rgb(16, 32, 48)', 'none'];
  const mainNodes = fills.map((fill) => textNode('plain-text', { fill }));

  expect(designPalette({ body: { mainNodes } }, '#000000')).toEqual([
    '#FF0000',
    '#0000FF',
    '#102030',
    '#000000',
  ]);
});
