import type { GroupV3 } from './group';
import type { SlideV3 } from './slide';

/**
 * The running order of a service. The containers are read-only because saving and redrawing watch
 * their identity: every change makes new ones.
 */
export interface TimelineV3 {
  /** Top-level slides and groups. The children of a group never appear here. */
  timelineOrder: readonly string[];
  slides: ReadonlyMap<string, SlideV3>;
  groups: ReadonlyMap<string, GroupV3>;
}

/** A timeline as it crosses the bridge. */
export interface SerializedTimeline {
  timelineOrder: string[];
  slidesV3: [string, SlideV3][];
  groupsV3: [string, GroupV3][];
}

export function emptyTimeline(): TimelineV3 {
  return { timelineOrder: [], slides: new Map(), groups: new Map() };
}

/** The merges stay behind: they are never stored, and outweigh everything else many times over. */
export function serializeTimeline({ timelineOrder, slides, groups }: TimelineV3): SerializedTimeline {
  return {
    timelineOrder: [...timelineOrder],
    slidesV3: [...slides].map(([id, { mergedData: _, ...slide }]) => [id, slide]),
    groupsV3: [...groups],
  };
}

export function deserializeTimeline({ timelineOrder, slidesV3, groupsV3 }: SerializedTimeline): TimelineV3 {
  return { timelineOrder, slides: new Map(slidesV3), groups: new Map(groupsV3) };
}
