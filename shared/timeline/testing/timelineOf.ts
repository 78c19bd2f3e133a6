/*
 * Builds small timelines for tests from a one-line sketch, and writes a timeline back as such a
 * sketch. Each top-level id of the sketch goes into the order, and a bracket makes it a group
 * whose children become slides that point back to it. The two builders fill in defaults that the
 * caller's fields override.
 */
import type { GroupV3 } from '../group';
import type { SlideV3 } from '../slide';
import type { TimelineV3 } from '../timeline';

export function aSlide(id: string, fields: Partial<SlideV3> = {}): SlideV3 {
  return { id, kind: 'slide', presetId: 'preset', ...fields };
}

export function aGroup(id: string, childIds: string[], fields: Partial<GroupV3> = {}): GroupV3 {
  // Read ahead of the literal, since `renderChildren` and `animationPhase` follow it unless
  // `fields` sets them too.
  const isExpanded = fields.isExpanded ?? false;
  return {
    id,
    type: 'GROUP',
    kind: 'MIXED',
    title: id,
    presetId: 'MIXED',
    childIds,
    isExpanded,
    renderChildren: isExpanded,
    animationPhase: isExpanded ? 'expanded' : 'collapsed',
    totalSlides: childIds.length,
    ...fields,
  };
}

/**
 * A timeline from a sketch such as "a G[b,c] H(d)": square brackets are a collapsed group, round
 * ones an open group. `fields` adds to the slides and groups by id.
 */
export function timelineOf(
  sketch: string,
  fields: { slides?: Record<string, Partial<SlideV3>>; groups?: Record<string, Partial<GroupV3>> } = {},
): TimelineV3 {
  const timelineOrder: string[] = [];
  const slides = new Map<string, SlideV3>();
  const groups = new Map<string, GroupV3>();

  for (const [, id = '', bracket, children = ''] of sketch.matchAll(/(\w+)(?:([[(])([\w,]*)[\])])?/g)) {
    timelineOrder.push(id);
    if (!bracket) {
      slides.set(id, aSlide(id, fields.slides?.[id]));
      continue;
    }

    // "G[]" splits into one empty text, which the filter drops, so the group gets no children.
    const childIds = children.split(',').filter(Boolean);
    groups.set(id, aGroup(id, childIds, { isExpanded: bracket === '(', ...fields.groups?.[id] }));
    for (const [slideIndex, childId] of childIds.entries()) {
      // In "G[b,c]", slide c gets parentId "G" and slideIndex 1.
      slides.set(childId, aSlide(childId, { parentId: id, slideIndex, ...fields.slides?.[childId] }));
    }
  }
  return { timelineOrder, slides, groups };
}

/** The reverse of `timelineOf`. */
export function sketchOf({ timelineOrder, groups }: TimelineV3): string {
  return timelineOrder
    .map((id) => {
      const group = groups.get(id);
      if (!group) return id;
      // The template joins the array with commas, which gives "G[b,c]" again.
      return group.isExpanded ? `${id}(${group.childIds})` : `${id}[${group.childIds}]`;
    })
    .join(' ');
}
