/*
 * Runs random sequences of timeline actions, steps, undos and redos against a real service and
 * checks after each one that the records still fit together. Generated numbers are turned into ids
 * and positions only when an action runs, so they refer to whatever exists by then, and some
 * deliberately fit nothing. A snapshot taken before each action shows whether it edited the old
 * state in place.
 */
import { slidesOf } from '@shared/timeline/queries';
import { aGroup, aSlide } from '@shared/timeline/testing/timelineOf';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { timelineErrors } from '@shared/timeline/timelineErrors';
import * as fc from 'fast-check';
import { expect, it, vi } from 'vitest';
import { commitPendingTimelineHistory, redoTimeline, undoTimeline } from '@/stores/timelineHistory';
import { parseGapKey, parseHeaderKey } from '@/utils/timeline/navigation/keys';
import { isProjectedPosition, projectPresentables } from '@/utils/timeline/navigation/projection';
import { navigation, openService, recordPresentations, timeline } from './testing/service';

/** Picks among every id there is, fitting or not, and one that names nothing. */
function anyId(n: number): string {
  // At the start there are nine slides and two groups, so 11 picks "nothing" and 12 wraps round to
  // the first slide.
  const ids = [...timeline().slides.keys(), ...timeline().groups.keys(), 'nothing'];
  return ids[n % ids.length] ?? '';
}

/**
 * With no groups left, n % 0 is NaN, the lookup gives undefined and the name becomes "nothing".
 */
const anyGroup = (n: number) => [...timeline().groups.keys()][n % timeline().groups.size] ?? 'nothing';
/**
 * Gives -1 to 6, so positions before the start and past the end of a short list occur too: 0
 * becomes -1 and 15 becomes 6.
 */
const anyIndex = (n: number) => (n % 8) - 1;
const anySlide = (n: number) => timeline().slides.get(anyId(n)) ?? aSlide(`new-${n}`, { presetId: '' });

const ACTIONS: Record<string, (a: number, b: number, c: number) => unknown> = {
  insert: (a, b) => timeline().insertSlide(timeline().groups.get(anyId(a)) ?? anySlide(a), anyIndex(b)),
  // c % 3 decides how many children are passed: two for 0, one for 1 and none for 2. They may
  // already be in the service.
  insertGroup: (a, b, c) =>
    timeline().insertGroupWithChildren(
      aGroup('G', ['x'], { presetId: '' }),
      [a, b].slice(c % 3).map(anySlide),
      anyIndex(c),
    ),
  insertInto: (a, b, c) =>
    timeline().insertSlideIntoGroup(anyGroup(a), c % 2 ? anySlide(b) : aSlide(`child-${b}`), anyIndex(c)),
  moveInto: (a, b, c) => timeline().moveSlideIntoGroup(anyId(a), anyGroup(b), anyIndex(c)),
  // Passes another slide's fields, its id among them, together with an empty preset id.
  update: (a, b) => timeline().updateSlide(anyId(a), { ...anySlide(b), presetId: '' }),
  remove: (a) => timeline().removeSlide(anyId(a)),
  removeMany: (...picks) => timeline().removeMultiple(picks.map(anyId)),
  reorder: (a, b) => timeline().reorderSlides(anyIndex(a), anyIndex(b)),
  moveBlock: (a, b, c) => timeline().moveSlidesBlock([a, b].map(anyId), anyIndex(c)),
  reorderChildren: (a, b, c) => timeline().reorderGroupChildren(anyGroup(a), anyIndex(b), anyIndex(c)),
  // An odd b repeats a, so the list then holds a duplicate id.
  group: (a, b) => timeline().createGroup([a, a + 1, b % 2 ? a : b].map(anyId), 0),
  ungroup: (a) => timeline().ungroup(anyGroup(a)),
  toggle: (a, b) => timeline().setGroupExpanded(anyGroup(a), b % 2 === 0),
  rename: (a, b) => timeline().renameGroup(anyGroup(a), `Part ${b}`),
  next: () => navigation().navigate('next'),
  previous: () => navigation().navigate('previous'),
  undo: undoTimeline,
  redo: redoTimeline,
};

function expectSound(): void {
  const { timelineOrder, slides, groups } = timeline();
  const childIds = [...groups.values()].flatMap((group) => group.childIds);

  expect(timelineErrors(timeline())).toEqual([]);
  // Every record has exactly one place, so a save leaves nothing out.
  expect([...timelineOrder, ...childIds].sort()).toEqual([...slides.keys(), ...groups.keys()].sort());
  expect(slidesOf(timelineOrder, slides).filter((slide) => slide.parentId)).toEqual([]);

  for (const group of groups.values()) {
    // A group that loses its last child must not stay behind empty.
    expect(group.totalSlides).toBeGreaterThan(0);
    // Children are numbered from 0 without gaps, in the order of childIds, and totalSlides must
    // match their count.
    expect(slidesOf(group.childIds, slides).map((child) => child.slideIndex)).toEqual([
      ...Array(group.totalSlides).keys(),
    ]);
  }

  const projection = projectPresentables(timelineOrder, slides, groups);
  // The position may be unset, a presentable slide, a gap, or the header of a group that still
  // exists.
  const key = navigation().currentKey;
  expect(navigation().projection).toEqual(projection);
  expect(
    !key ||
      isProjectedPosition(key, projection) ||
      parseGapKey(key) !== null ||
      groups.has(parseHeaderKey(key) ?? ''),
  ).toBe(true);
}

/**
 * Picks the containers themselves without copying them, so a later edit in place would show up
 * against the clone.
 */
const containersOf = ({ timelineOrder, slides, groups }: TimelineV3) => ({ timelineOrder, slides, groups });

it('keeps the service sound and savable, and never edits it in place, through any run of actions', async () => {
  for (const level of ['info', 'warn', 'error', 'debug'] as const)
    vi.spyOn(console, level).mockImplementation(() => {});
  recordPresentations();
  const step = fc.tuple(fc.constantFrom(...Object.keys(ACTIONS)), fc.nat(99), fc.nat(99), fc.nat(99));

  await fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 30, size: 'max' }), async (steps) => {
      openService('a b c G[d,e] H(f,g,h) i');

      for (const [name, ...picks] of steps) {
        const before = containersOf(timeline());
        const copy = structuredClone(before);

        await ACTIONS[name]?.(...picks);
        // Makes each action its own history step, so that undo and redo have separate steps to
        // walk through.
        commitPendingTimelineHistory();

        expect(before).toEqual(copy);
        expectSound();
      }
    }),
    { numRuns: 150 },
  );
});
