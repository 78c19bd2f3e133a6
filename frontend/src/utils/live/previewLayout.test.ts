/*
 * Generates panels of many sizes and checks that nothing in the computed preview layout overlaps
 * or sticks out.
 */
import * as fc from 'fast-check';
import { expect, test } from 'vitest';
import { computePreviewLayout, videoControlsSize } from './previewLayout';

test('the hero, the video controls and the dock lie below each other inside any panel', () => {
  // Even at width 260 the two tiles share a row, which the check across relies on: at the smallest
  // scale they take 2 * 100.8 + 12 = 213.6 of the 228 between the paddings.
  const requests = fc.record({
    width: fc.integer({ min: 260, max: 2400 }),
    height: fc.integer({ min: 200, max: 1400 }),
    fitContent: fc.boolean(),
    showVideoControls: fc.boolean(),
  });

  fc.assert(
    fc.property(requests, (request) => {
      const { screens, controlsTop, stageHeight } = computePreviewLayout({
        ...request,
        activeScreenId: 'MAIN',
        dockOrder: ['STREAM', 'CONFIDENCE'],
        dockCollapsed: false,
      });
      const { MAIN: hero, STREAM: left, CONFIDENCE: right } = screens;
      if (!hero || !left || !right) throw new Error('A screen has no place');

      const controls = request.showVideoControls
        ? [controlsTop, controlsTop + videoControlsSize(request.width).height]
        : [];
      // Edges from top to bottom. The extra 0.01 absorbs floating-point rounding when the stage
      // fills the height.
      const down = [
        0,
        hero.y,
        hero.y + hero.height,
        ...controls,
        left.y,
        right.y + right.height,
        stageHeight,
        request.height + 0.01,
      ];
      const across = [0, left.x, left.x + left.width, right.x, right.x + right.width, request.width];

      // Sorting changes nothing only if no edge lies before its predecessor; edges that touch
      // pass.
      for (const edges of [down, across]) expect(edges).toEqual(edges.toSorted((a, b) => a - b));
    }),
  );
});
