import type { CanvasSize } from '../presets/canvas';
import type { PresetDocument } from '../presets/document';

/** The oven makes previews. Anything larger would turn it into an exporter. */
export const MAX_OVEN_CANVAS_SIDE = 4096;

export const MAX_CLIP_BYTES = 20 * 1024 * 1024;

export type CaptureErrorCode =
  | 'no-video-background'
  | 'video-encoder-unsupported'
  | 'h264-encoder-unavailable'
  | 'media-load-failed'
  | 'cors-tainted'
  | 'canvas-context-unavailable'
  | 'aspect-mismatch'
  | 'encode-failed'
  | 'aborted'
  | 'viewport-too-small'
  | 'capture-size-mismatch'
  | 'clip-bytes-out-of-range';

/** As much of a preset as the oven draws. */
export type CapturedDesign = Pick<PresetDocument, 'nodes' | 'canvasBackground' | 'canvasSize'>;

/** Texts by role. Without it, each box shows its own text. */
export type CaptureContent = Record<string, string>;

export interface CaptureRequest extends CanvasSize {
  requestId: string;
  presetId: string;
  presetData: CapturedDesign;
  content?: CaptureContent;
  /** Absent for a still. */
  mode?: 'clip';
}

export interface ClipBytesPayload extends CanvasSize {
  /** A whole MP4 file. */
  bytes: Uint8Array;
  durationMs: number;
  fps: number;
}

export interface ClipFileEntry {
  presetId: string;
  bytes: number;
  mtimeMs: number;
}

export function isClipByteLengthInRange(length: number): boolean {
  return length > 0 && length <= MAX_CLIP_BYTES;
}

export function isOvenCanvasSide(side: unknown): side is number {
  return typeof side === 'number' && Number.isInteger(side) && side >= 1 && side <= MAX_OVEN_CANVAS_SIDE;
}

/** Whether a size has the proportions of a canvas, to within one pixel. */
export function hasShapeOf(canvas: CanvasSize, { width, height }: CanvasSize): boolean {
  return Math.abs(height - (width * canvas.height) / canvas.width) <= 1;
}
