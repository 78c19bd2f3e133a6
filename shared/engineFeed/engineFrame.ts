import { isRecord } from '../utils/isRecord';

interface PresentSettings {
  vsync: boolean;
  targetFps: number;
  /** Null is a cut. */
  transition: { kind: 'fade'; durationMs: number } | null;
}

/** What a frame tells an engine outside of the program. The program's own screens go by its nodes. */
export interface EngineFields {
  /** Empty on the frames that the page builds. */
  layers: readonly FrameLayer[];
  present: PresentSettings;
}

/** In pixels of the 1920 by 1080 design box. */
export interface LayerBox {
  x?: number;
  y?: number;
  width?: number;
  height?: number;
  rotation?: number;
  scaleX?: number;
  scaleY?: number;
  zIndex?: number;
}

export interface TextRun {
  content?: string;
  text?: string;
  style?: {
    fontSize?: number;
    fontFamily?: string;
    fontWeight?: string | number;
    weight?: string | number;
    fontStyle?: string;
    color?: string;
    align?: string;
    wordWrapWidth?: number;
  };
  layout?: { x?: number; y?: number; maxWidth?: number; maxHeight?: number };
  zIndex?: number;
  textType?: string;
  lineBackground?: {
    isEnabled?: boolean;
    color?: string;
    opacity?: number;
    height?: number;
    cornerRadius?: number;
    spacing?: number;
  };
}

interface BackgroundLayer {
  type: 'BACKGROUND';
  color: string;
}

interface TextLayer {
  type: 'TEXT';
  runs: TextRun[];
}

export interface ShapeLayer extends LayerBox {
  type: 'SHAPE';
  shape?: string;
  fill?: string;
  stroke?: string;
  strokeWidth?: number;
  cornerRadius?: number;
}

export interface VideoLayer extends LayerBox {
  type: 'VIDEO';
  relPath?: string;
  mediaType?: string;
  fit?: string;
  loopVideo?: boolean;
}

export interface PictureLayer extends LayerBox {
  type: 'IMAGE' | 'MEDIA';
  relPath?: string;
  src?: string;
  fit?: string;
  isSvg?: boolean;
  svgColorMap?: Record<string, unknown>;
}

export type FrameLayer = BackgroundLayer | TextLayer | ShapeLayer | VideoLayer | PictureLayer;

/** A frame of typed layers, the form that the main process can check and push on the frame feed. */
export interface EngineFrame {
  frameId: string;
  output: string;
  outputType?: string;
  layers: FrameLayer[];
  metadata?: Record<string, unknown>;
  present?: PresentSettings;
  sequenceNumber?: number;
}

export function engineFieldsOf(fadeMs: number): EngineFields {
  const transition = fadeMs > 0 ? ({ kind: 'fade', durationMs: fadeMs } as const) : null;
  return { layers: [], present: { vsync: false, targetFps: 60, transition } };
}

/** What the check vouches for. The layers' own fields are left to whoever draws them. */
type CheckedFrame = Record<string, unknown> & { frameId: string; output: string; layers: unknown[] };

export type FrameCheck = { ok: true; frame: CheckedFrame } | { ok: false; error: string };

const isFilledText = (value: unknown): value is string => typeof value === 'string' && value !== '';

export function validateFrame(frame: unknown): FrameCheck {
  const refuse = (error: string): FrameCheck => ({ ok: false, error });
  if (!isRecord(frame)) return refuse('Frame must be an object');

  const { frameId, output, layers } = frame;
  if (!isFilledText(frameId)) return refuse('frameId is required and must be a non-empty string');
  if (!isFilledText(output)) return refuse('output is required and must be a non-empty string');
  if (!Array.isArray(layers) || layers.length === 0) return refuse('layers must be a non-empty array');

  const untyped = layers.findIndex((layer) => !isRecord(layer) || !layer.type);
  if (untyped !== -1) return refuse(`Layer ${untyped} must have a type property`);

  return { ok: true, frame: { ...frame, frameId, output, layers } };
}

/** A copy that names its role under both of the names that readers know. */
export function normalizeFrame<Frame extends { output?: string; outputType?: string }>(frame: Frame) {
  const output = frame.output || frame.outputType || 'MAIN';
  return { ...frame, output, outputType: frame.outputType || output };
}
