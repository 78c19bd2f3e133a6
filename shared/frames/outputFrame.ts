import type { EngineFields } from '../engineFeed/engineFrame';
import type { CanvasSize } from '../presets/canvas';
import type { PresetNode } from '../presets/node';
import type { OutputRole } from './outputRole';

/** One picture for one output role. A plain value that nobody changes once it is built. */
export interface OutputFrame extends EngineFields {
  /** Two frames with one id are the same picture. */
  frameId: string;
  output: OutputRole;
  /** When the frame was built, and from its staging on, when it was staged. */
  ts: number;
  /** Absent for the stage monitor, which draws from the live slide. */
  nodes?: readonly PresetNode[];
  canvasBackground?: string;
  /** Absent for the projector canvas. */
  canvasSize?: CanvasSize;
  presetId?: string;
  /** The usage token of a licensed verse. */
  fumsToken?: string;
  metadata?: Record<string, unknown>;
}

/** What is staged, committed and flipped together. */
export type FrameSet = Partial<Record<OutputRole, OutputFrame>>;

export const MEDIA_FRAME_PREFIX = 'media-video';
