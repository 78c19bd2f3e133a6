/*
 * Checks which text box is suggested for a layout that lacks its required text, and which nodes of
 * other layouts are offered for bringing over.
 */
import type { PresetNode } from '@shared/presets/node';
import { expect, it } from 'vitest';
import { layoutNodePool } from './document/links';
import { bringOverCandidates, missingContentHint } from './layerLists';

const node = (id: string, fields: Partial<PresetNode>): PresetNode => ({
  id,
  type: 'shape',
  x: 0,
  y: 0,
  width: 0.5,
  height: 0.5,
  ...fields,
});

// A hidden box does not count: the second row has the verse role, yet with `visible: false` the
// hint is still expected.
it.each([
  ['verse-livestream', { role: 'passage-text' }, undefined],
  ['verse-livestream', { role: 'verse', visible: false }, 'verse'],
  ['quote', { role: 'slide-title' }, 'slide-quote'],
  ['confidence', {}, undefined],
] as const)('on %s with a text of %o offers to add %s', (layout, fields, role) => {
  expect(missingContentHint(layout, [node('text', { type: 'text', ...fields })])?.role).toBe(role);
});

it('offers what other layouts show once, and nothing that this layout has or links to', () => {
  // `partner` drops out because its link reaches `body`, and `twin` because it looks like `own`.
  // The two green nodes look alike, so they make one offer with two copies.
  const pool = layoutNodePool({
    body: { mainNodes: [node('linked', { fill: 'red', linkId: 'a' }), node('own', { fill: 'blue' })] },
    title: {
      mainNodes: [
        node('partner', { fill: 'pink', linkId: 'a' }),
        node('twin', { fill: 'blue' }),
        node('new', { fill: 'green' }),
      ],
    },
    quote: { mainNodes: [node('new again', { fill: 'green' })] },
  });

  const offers = bringOverCandidates(pool, 'body');

  expect(offers.map(({ copies }) => copies.map((copy) => copy.id))).toEqual([['new', 'new again']]);
});
