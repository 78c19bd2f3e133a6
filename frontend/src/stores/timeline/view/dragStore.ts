import type { Box } from '@shared/presets/node';
import { create } from 'zustand';
import type { Draggable, DropPlace } from '@/utils/timeline/drag/dragModel';
import type { DropSlideData } from '@/utils/timeline/drag/dropSlideData';

export interface Drag {
  active: Draggable;
  /** The dragged slide or group, with the rest of the selection when it is part of one. */
  ids: readonly string[];
  /** What a drag from the library carries. */
  slide?: DropSlideData;
}

export interface DropTarget {
  place: DropPlace;
  verdict: 'allowed' | 'refused' | 'unchanged';
  /** What the drop would do, or why it is refused. */
  hint: string;
  marker?: Box;
}

export const useDragStore = create<{ drag: Drag | null; target: DropTarget | null }>(() => ({
  drag: null,
  target: null,
}));
