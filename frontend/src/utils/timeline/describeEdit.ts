/*
 * Sums up the difference between two states of a service in one short phrase. Items are sorted
 * into added, removed and changed, and the first group with anything in it, removals foremost,
 * supplies the text; a mere change of order comes last.
 */
import type { TimelineV3 } from '@shared/timeline/timeline';
import { countOf } from '@shared/utils/countOf';
import { describeItem } from './itemTexts';

type Service = Pick<TimelineV3, 'timelineOrder' | 'slides' | 'groups'>;

/** What an edit did to the service, as in `removed "Amazing Grace"`. Null when nothing that an operator would see. */
export function describeEdit(before: Service, after: Service): string | null {
  // Looks through the records, not the order, so a slide that moves into a group isn't counted as
  // removed: `a b` to `a G[b]` reads as added "G".
  const has = ({ slides, groups }: Service, id: string) => slides.has(id) || groups.has(id);
  const added = after.timelineOrder.filter((id) => !has(before, id));
  const removed = before.timelineOrder.filter((id) => !has(after, id));
  const changed = after.timelineOrder.filter((id) => has(before, id) && !isSameItem(before, after, id));

  if (removed.length > 0) return `removed ${nameOf(removed, before)}`;
  if (added.length > 0) return `added ${nameOf(added, after)}`;
  if (changed.length > 0) return `changed ${nameOf(changed, after)}`;
  return before.timelineOrder.join() === after.timelineOrder.join() ? null : 'moved an item';
}

/**
 * Slides are compared by identity, so an edit must keep the record of each slide it leaves alone.
 * Children count in order: `G[a,b]` and `G[b,a]` differ.
 */
function isSameItem(before: Service, after: Service, id: string): boolean {
  const partsOf = ({ slides, groups }: Service) => {
    const group = groups.get(id);
    return [
      group?.customTitle,
      group?.presetId,
      ...(group?.childIds ?? [id]).map((child) => slides.get(child)),
    ];
  };
  const [earlier, later] = [partsOf(before), partsOf(after)];
  return earlier.length === later.length && earlier.every((part, index) => part === later[index]);
}

function nameOf(ids: readonly string[], { slides, groups }: Service): string {
  const [id = ''] = ids;
  const item = groups.get(id) ?? slides.get(id);
  return ids.length === 1 && item ? `"${describeItem(item, slides).title}"` : countOf(ids.length, 'item');
}
