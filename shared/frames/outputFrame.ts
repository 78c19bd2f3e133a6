import type { CanvasSize } from '../presets/canvas';
import type { PresetNode } from '../presets/node';
import type { FrameLayer, PresentSettings } from './engineFrame';
import type { OutputRole } from './outputRole';

/** One picture for one output role. A plain value that nobody changes once it is built. */
export interface OutputFrame {
  /** Two frames with one id are the same picture. */
  frameId: string;
  output: OutputRole;
  /** When the frame was built, and from its staging on, when it was staged. */
  ts: number;
  /** Empty on the frames that the page builds, which carry `nodes` instead. */
  layers: readonly FrameLayer[];
  /** Absent for the stage monitor, which draws from the live slide. */
  nodes?: readonly PresetNode[];
  canvasBackground?: string;
  /** Absent for the projector canvas. */
  canvasSize?: CanvasSize;
  presetId?: string;
  /** The usage token of a licensed verse. */
  fumsToken?: string;
  present: PresentSettings;
  metadata?: Record<string, unknown>;
}

/** What is staged, committed and flipped together. */
export type FrameSet = Partial<Record<OutputRole, OutputFrame>>;

export const MEDIA_FRAME_PREFIX = 'media-video';

/** The group of a media item that is shown on its own. */
export const TIMELINE_GROUP = 'TIMELINE';

export function isMediaFrame(frame: Pick<OutputFrame, 'frameId'> | null): boolean {
  return frame?.frameId.startsWith(MEDIA_FRAME_PREFIX) ?? false;
}

/** The group whose media stay alive together, read from the frame's id. */
export function frameGroupOf({ frameId }: Pick<OutputFrame, 'frameId'>): string | null {
  if (frameId.startsWith('child:')) return frameId.split(':')[1] || null;
  if (frameId.startsWith('song-')) return 'song-group';
  if (frameId.startsWith(MEDIA_FRAME_PREFIX) || frameId.startsWith('media-image')) return TIMELINE_GROUP;
  return null;
}
