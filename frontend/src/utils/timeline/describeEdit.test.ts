/*
 * Checks the wording that describeEdit gives for small edits, each written as a sketch of the
 * service before and after. Every record is titled with its own id, so the expected texts can
 * quote ids.
 */
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { expect, test } from 'vitest';
import { describeEdit } from './describeEdit';

test.each([
  ['a b', 'a', 'removed "b"'],
  ['a G[b,c] d', 'a', 'removed 2 items'],
  ['a', 'a G[b,c]', 'added "G"'],
  ['G[a,b]', 'G[b,a]', 'changed "G"'],
  ['a b', 'b a', 'moved an item'],
  ['a b', 'a b', null],
])('from "%s" to "%s"', (before, after, text) => {
  const named = (sketch: string) => {
    const service = timelineOf(sketch);
    const slides = new Map([...service.slides].map(([id, slide]) => [id, { ...slide, title: id }]));
    const groups = new Map([...service.groups].map(([id, group]) => [id, { ...group, title: id }]));
    return { ...service, slides, groups };
  };
  // Each call builds new slide objects, and describeEdit compares by identity: without the loop
  // below, two equal sketches would read as changed.
  const earlier = named(before);
  const later = named(after);
  // What an edit leaves alone keeps its record.
  for (const [id, slide] of earlier.slides) if (later.slides.has(id)) later.slides.set(id, slide);
  expect(describeEdit(earlier, later)).toBe(text);
});
