/*
 * Reduces a timeline to an outline: top-level items, up to a fixed maximum, each with its id,
 * kind, title and number of slides. Items past the maximum are cut from the end, and long titles
 * are cut as well.
 */
import {
  MAX_SNAPSHOT_ITEMS,
  MAX_TITLE_LENGTH,
  type SnapshotItem,
  type TimelineSnapshot,
} from '@shared/serviceRecord/serviceRecord';
import { isGroup, resolveTopLevelItems, type Slides, type TimelineItem } from '@shared/timeline/queries';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { describeGroupItem, describeSlideItem } from './itemTexts';

/** The outline of a service, for its record. It holds no lyrics, and so no title of a lyric slide. */
export function buildTimelineSnapshot(
  { timelineOrder, slides, groups }: TimelineV3,
  takenAt: number,
): TimelineSnapshot {
  const items = resolveTopLevelItems(timelineOrder, slides, groups).slice(0, MAX_SNAPSHOT_ITEMS);
  return { takenAt, items: items.map((item) => snapshotItemOf(item, slides)) };
}

function snapshotItemOf(item: TimelineItem, slides: Slides): SnapshotItem {
  const { kind, title, slideIds } = isGroup(item) ? describeGroupItem(item, slides) : describeSlideItem(item);
  // A group described as plain 'slide' is recorded as a sermon, while a lone slide of that kind
  // stays 'slide'.
  const isSermon = isGroup(item) && kind === 'slide';

  return {
    id: item.id,
    kind: isSermon ? 'sermon' : kind === 'mixed' ? 'slides' : kind,
    title: item.kind === 'songLyrics' ? null : title.slice(0, MAX_TITLE_LENGTH),
    slideCount: slideIds.length,
  };
}
