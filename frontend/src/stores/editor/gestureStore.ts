import type { Box, Point, PresetNode } from '@shared/presets/node';
import { create } from 'zustand';
import type { NodeChanges } from '@/utils/editor/document/links';
import type { Frame } from '@/utils/editor/geometry/frame';
import { type Lines, NO_LINES } from '@/utils/editor/geometry/snapping';

export interface GestureState {
  isDragging: boolean;
  /** Shown on the canvas, and written to the design when the gesture ends. */
  pending: ReadonlyMap<string, NodeChanges>;
  /** The copies that an Alt-drag leaves behind. */
  copies: readonly PresetNode[];
  /** The frame around several nodes while they turn together. */
  turningFrame: Frame | null;
  guides: Lines;
  marquee: Box | null;
  /** `pointer` is in window pixels. */
  readout: { text: string; pointer: Point } | null;
}

export const NO_GESTURE: GestureState = {
  isDragging: false,
  pending: new Map(),
  copies: [],
  turningFrame: null,
  guides: NO_LINES,
  marquee: null,
  readout: null,
};

/** The drag in progress. It lies apart from the design, so that only the canvas is drawn for each move. */
export const useGestureStore = create<GestureState>()(() => NO_GESTURE);
