/*
 * Adds chosen items of the present timeline to another that lacks them, and tells whether two
 * timelines have the same order and records. The additions go into copies of the order and both
 * maps, so the service passed in stays as it was.
 */
import { slidesOf } from '@shared/timeline/queries';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { shallow } from 'zustand/shallow';

/** A service with items of the present one that it lacks. Each stays behind the item that it follows now. */
export function withArrivals<Service extends TimelineV3>(
  service: Service,
  present: TimelineV3,
  ids: readonly string[],
): Service {
  // Newcomers keep the present order, not that of ids, so one can serve as the neighbour of the
  // next.
  const newcomers = present.timelineOrder.filter(
    (id) => ids.includes(id) && !service.timelineOrder.includes(id),
  );
  if (newcomers.length === 0) return service;

  const timelineOrder = [...service.timelineOrder];
  const [slides, groups] = [new Map(service.slides), new Map(service.groups)];
  for (const id of newcomers) {
    const before = present.timelineOrder.slice(0, present.timelineOrder.indexOf(id));
    const neighbour = before.findLast((other) => timelineOrder.includes(other));
    // If the present order is a, b, c and the service holds a, c, then b goes to index 1. Without
    // a neighbour, an item that is first now goes to 0, because before.length is 0, and any other
    // goes to the end.
    const place = neighbour ? timelineOrder.indexOf(neighbour) + 1 : before.length && timelineOrder.length;
    timelineOrder.splice(place, 0, id);

    const group = present.groups.get(id);
    if (group) groups.set(id, group);
    for (const slide of slidesOf(group?.childIds ?? [id], present.slides)) slides.set(slide.id, slide);
  }
  return { ...service, timelineOrder, slides, groups };
}

/** However its slides were merged with their designs. */
export function isSameService(a: TimelineV3, b: TimelineV3): boolean {
  return (
    a.timelineOrder.join() === b.timelineOrder.join() &&
    haveSameRecords(a.slides, b.slides) &&
    haveSameRecords(a.groups, b.groups)
  );
}

function haveSameRecords(a: ReadonlyMap<string, object>, b: ReadonlyMap<string, object>): boolean {
  const isSame = ([id, record]: [string, object]) => {
    const other = b.get(id);
    // mergedData is blanked on both sides so that it cannot make a difference. The other values
    // are compared by identity, so a nested object rebuilt with equal contents does count as one.
    return record === other || shallow({ ...record, mergedData: null }, { ...other, mergedData: null });
  };
  return a.size === b.size && [...a].every(isSame);
}
