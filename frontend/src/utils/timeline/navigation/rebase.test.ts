/*
 * Checks where a position lands when the timeline changes beneath it. Timelines are written as
 * sketches, with the children of an open group in round brackets and those of a collapsed one in
 * square brackets. The first table compares two projections, while the song cases work on the
 * slide and group records, where words and labels count as well as keys.
 */
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { describe, expect, it } from 'vitest';
import { makeGapKey as gap } from './keys';
import { projectPresentables } from './projection';
import { rebaseCurrentKey } from './rebase';
import { keyAfterChildrenReplaced } from './replacedChildren';

function project(sketch: string) {
  const { timelineOrder, slides, groups } = timelineOf(sketch);
  return projectPresentables(timelineOrder, slides, groups);
}

// The last two rows differ in what is left of the group. While b survives, the gap names it, but
// once a and b are both gone, the gap falls before the whole group.
it.each([
  ['G(a,b)', 'G[a,b]', 'child:G:b', 'child:G:b'],
  ['G[a,b]', 'G(a,b)', 'header:G', 'child:G:a'],
  ['G[a,b]', 'G(a,b)', 'title:G', 'child:G:a'],
  ['a G[b] c', 'a c', 'header:G', gap('slide:a', 'slide:c')],
  ['a b c', 'a', 'slide:b', gap('slide:a', null)],
  ['a b', '', 'slide:b', null],
  ['a b', 'x y', 'slide:b', gap(null, 'slide:x')],
  ['a b', 'S[x,y]', 'slide:b', gap(null, 'header:S')],
  ['a c d', 'a d', gap('slide:a', 'slide:c'), gap('slide:a', 'slide:d')],
  ['s G[a,b,c]', 's G[b,c]', 'child:G:a', gap('slide:s', 'child:G:b')],
  ['s G[a,b] t', 's G[x,y] t', 'child:G:b', gap('slide:s', 'header:G')],
])('from "%s" to "%s", %j becomes %j', (before, after, key, rebased) => {
  expect(rebaseCurrentKey(key, project(before), project(after))).toBe(rebased);
});

describe('when a song changes version', () => {
  const words = (content: string, sectionLabel?: string) => ({ content, metadata: { sectionLabel } });
  const previous = timelineOf('G(a,b,c)', {
    slides: { a: words('one'), b: words('two'), c: words('Glory  be', 'Chorus') },
  });
  // c stood at position 2. x is there now but has another label, and v at 0 and z at 4 are both
  // two away, so the earlier one wins.
  const current = timelineOf('G(v,w,x,y,z)', {
    slides: {
      v: words('glory be', 'Chorus'),
      w: words('other'),
      x: words('glory be', 'Tag'),
      y: words('one'),
      z: words('glory be', 'Chorus'),
    },
  });

  it.each([
    ['the same words', 'child:G:a', null, 'child:G:y'],
    ['the same label, and the earlier of two as near', 'child:G:c', null, 'child:G:v'],
    ['the same position when the words are gone', 'child:G:b', null, 'child:G:w'],
    ['the live slide', gap('child:G:a', 'child:G:b'), 'z', 'child:G:z'],
    ['both sides of a gap', gap('child:G:a', 'slide:s'), null, gap('child:G:y', 'slide:s')],
  ])('follows %s', (_, key, liveSlideId, expected) => {
    expect(keyAfterChildrenReplaced(key, previous, current, liveSlideId)).toBe(expected);
  });

  it('leaves a partial change to the ordinary rebase', () => {
    // b is in both versions, so even a, which is gone, gets no answer here.
    expect(keyAfterChildrenReplaced('child:G:a', previous, timelineOf('G(b,x)'), null)).toBeNull();
  });
});
