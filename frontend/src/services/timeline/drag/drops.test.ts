/*
 * Plays whole drops against a real timeline store, in the strip and in the grid. A row names what
 * is dragged, a spot in a target's box and the expected outcome. The drop helper lays the service
 * out, turns the spot into a point, and passes it through collision, judgement and application,
 * the same path a live drag takes. The outcome is a sketch of the service, or the verdict if
 * nothing was applied.
 */
import { resolveTopLevelItems } from '@shared/timeline/queries';
import { beforeEach, describe, expect, it } from 'vitest';
import { openService, sketch, timeline } from '@/stores/timeline/testing/service';
import type { Drag } from '@/stores/timeline/view/dragStore';
import { detectCollision } from '@/utils/timeline/drag/collisions';
import { draggableOf } from '@/utils/timeline/drag/dragModel';
import type { DropSlideData } from '@/utils/timeline/drag/dropSlideData';
import { gridLayout } from '@/utils/timeline/layout/gridLayout';
import { stripLayout } from '@/utils/timeline/layout/stripLayout';
import { findBox } from '@/utils/timeline/layout/timelineLayout';
import { applyDrop } from './applyDrop';
import { canJoinGroup, judgeDrop } from './judgeDrop';

/**
 * Letters are slides, and a capital with brackets is a group with its children in order.
 */
const SERVICE = 'a b M(x,y,z) S(s,t) c';

const LIBRARY: Record<string, DropSlideData> = {
  photo: { kind: 'media', relPath: 'media/a.jpg' },
  song: { type: 'Songs', songData: { id: 'song', title: 'Hymn', slides: [{ id: '1', lines: ['La'] }] } },
};

/** Where in a box the pointer is, as shares of its width and height. */
const SPOTS = { start: [0.02, 0.02], left: [0.3, 0.5], right: [0.7, 0.5], end: [0.98, 0.98] } as const;

/**
 * A child leads to its group; a loose slide or a group stands for itself.
 */
const itemIdOf = (id: string) => timeline().slides.get(id)?.parentId ?? id;

/** "photo" is a library card, "a+b" a selection, and "row a" an item by its header. */
function dragOf(name: string, isGrid: boolean): Drag {
  const slide = LIBRARY[name];
  if (slide) return { active: { id: name, sourceType: 'sidebar', slideType: slide.kind }, ids: [], slide };

  const ids = name.replace('row ', '').split('+');
  const [id = ''] = ids;
  // Dragging by the header passes no slide id, which sets 'row a' apart from 'a' even though both
  // carry the same ids.
  return { active: draggableOf(isGrid, itemIdOf(id), name.startsWith('row ') ? undefined : id), ids };
}

async function drop(isGrid: boolean, name: string, spot: keyof typeof SPOTS, targetId: string) {
  const { timelineOrder, slides, groups } = timeline();
  const items = resolveTopLevelItems(timelineOrder, slides, groups);
  const layout = isGrid ? gridLayout(items, 420, new Set()) : stripLayout(items, { width: 280, height: 158 });
  const { x = 0, y = 0, width = 0, height = 0 } = findBox(layout, itemIdOf(targetId), targetId) ?? {};
  // In a box 280 wide, 'right' lies 196 from its left edge, past the middle, and so asks for the
  // place after the target.
  const point = { x: x + width * SPOTS[spot][0], y: y + height * SPOTS[spot][1] };

  const drag = dragOf(name, isGrid);
  const hit = detectCollision(layout, { active: drag.active, point, canJoinGroup: canJoinGroup(drag) });
  const { verdict, place } = judgeDrop(drag, hit);
  // Refused and unchanged drops return their verdict, so a row can expect that word in place of a
  // sketch.
  if (verdict !== 'allowed') return verdict;

  await applyDrop(drag, place);
  // New items get random ids of 36 characters, replaced here so that the sketch can be compared.
  return sketch().replace(/[\da-f-]{36}/g, 'new');
}

// Drops change the shared store, so each row starts from a service opened anew.
beforeEach(() => openService(SERVICE, { groups: { M: { kind: 'MIXED' }, S: { kind: 'SONG' } } }));

describe.each([
  ['strip', false],
  ['grid', true],
])('in the %s', (_, isGrid) => {
  // The same rows run in both views and must end alike. A photo dropped on t, inside a song, lands
  // behind the song, as songs take no other slides. Dropping x on a is refused, since a child
  // stays in its group, and y on the right of x is where y already lies.
  it.each<[string, keyof typeof SPOTS, string, string]>([
    ['photo', 'start', 'M', 'a b new M(x,y,z) S(s,t) c'],
    ['photo', 'right', 'y', 'a b M(x,y,new,z) S(s,t) c'],
    ['photo', 'right', 't', 'a b M(x,y,z) S(s,t) new c'],
    ['photo', 'start', 'S', 'a b M(x,y,z) new S(s,t) c'],
    ['song', 'end', 'z', 'a b M(x,y,z) new[new,new] S(s,t) c'],
    ['row a', 'end', 'c', 'b M(x,y,z) S(s,t) c a'],
    ['row a', 'end', 'a', 'unchanged'],
    ['row S', 'end', 'b', 'a b S(s,t) M(x,y,z) c'],
    ['row a+c', 'end', 'b', 'b a c M(x,y,z) S(s,t)'],
    ['a+c', 'left', 'y', 'b M(x,a,c,y,z) S(s,t)'],
    ['a', 'right', 't', 'b M(x,y,z) S(s,t) a c'],
    ['x', 'right', 'z', 'a b M(y,z,x) S(s,t) c'],
    ['z', 'left', 'y', 'a b M(x,z,y) S(s,t) c'],
    ['y', 'right', 'x', 'unchanged'],
    ['x', 'left', 's', 'refused'],
    ['x', 'left', 'a', 'refused'],
  ])('%s dropped on the %s of %s gives "%s"', async (name, spot, targetId, expected) => {
    // The helper is awaited because applying a drop is asynchronous.
    expect(await drop(isGrid, name, spot, targetId)).toBe(expected);
  });
});
