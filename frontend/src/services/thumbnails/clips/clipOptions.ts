/*
 * Turns the optional, unchecked options of a clip into complete settings that the later steps can
 * use without testing them again. Bad numbers and sizes are replaced silently, but a background
 * that is not opaque throws. The result also carries a progress function that keeps its own state,
 * so each recording needs settings of its own.
 */
import { type CanvasSize, PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import { clamp } from '@shared/utils/clamp';
import { CaptureError } from '../capture/captureError';
import type { ReadinessLimits } from '../oven/waitForRender';

const DEFAULT_CLIP_SIZE: CanvasSize = { width: 1280, height: 720 };
const DEFAULT_SETTLE: ReadinessLimits = {
  fontsTimeoutMs: 1500,
  imagesTimeoutMs: 2000,
  videosTimeoutMs: 2000,
  cssDelayMs: 50,
};
const PROGRESS_INTERVAL_MS = 250;

export interface ClipOptions {
  size?: CanvasSize;
  /** The size at which the design is laid out on the stage. */
  designSize?: CanvasSize;
  fps?: number;
  maxDurationMs?: number;
  bitrateBps?: number;
  /** Must be opaque. */
  backgroundColor?: string;
  settle?: Partial<ReadinessLimits>;
  signal?: AbortSignal;
  /** From 0 to 1. */
  onProgress?(progress: number): void;
}

export type ClipSettings = ReturnType<typeof clipSettingsOf>;

function positiveNumberOr(value: number | undefined, fallback: number): number {
  // Zero, negative, infinite and NaN values all take the fallback.
  return value !== undefined && Number.isFinite(value) && value > 0 ? value : fallback;
}

function clipSizeOrDefault(size: CanvasSize | undefined): CanvasSize {
  // Both sides must be whole and positive. Otherwise the entire size is replaced, since mixing one
  // given side with a default would change the shape.
  const isUsable = size && [size.width, size.height].every((side) => Number.isInteger(side) && side > 0);
  return isUsable ? size : DEFAULT_CLIP_SIZE;
}

function isOpaque(color: string): boolean {
  const text = color.trim().toLowerCase();
  const channels = text.match(/^(?:rgb|hsl)a?\((.*)\)$/)?.[1] ?? '';
  // Alpha follows a slash, or is the fourth of the comma-separated values; without either it
  // counts as 1. In "hsl(0 0% 0% / 50%)" it is " 50%", and 50 is below 100, so the colour is
  // refused.
  const alpha = channels.split('/')[1] ?? channels.split(',')[3] ?? '1';

  return text !== 'transparent' && !(Number.parseFloat(alpha) < (alpha.includes('%') ? 100 : 1));
}

/** Progress never goes back, and is passed on four times a second at most. The end always is. */
function progressReporter(onProgress: ClipOptions['onProgress']) {
  let highest = 0;
  // Minus infinity lets the very first report through.
  let reportedAt = -Infinity;

  return (progress: number): void => {
    // The maximum is updated even when the report is held back, so the next one that passes
    // carries it.
    highest = Math.max(highest, clamp(progress, 0, 1));
    if (highest < 1 && performance.now() - reportedAt < PROGRESS_INTERVAL_MS) return;

    reportedAt = performance.now();
    onProgress?.(highest);
  };
}

/** Puts a default in place of each option that is missing or makes no sense. */
export function clipSettingsOf(options: ClipOptions) {
  const { designSize = PROJECTOR_CANVAS_SIZE, backgroundColor = '#000000' } = options;
  if (!isOpaque(backgroundColor)) {
    throw new CaptureError(
      'encode-failed',
      `Clip capture failed: backgroundColor must be opaque (H.264 has no alpha channel), but received "${backgroundColor}".`,
    );
  }

  return {
    size: clipSizeOrDefault(options.size),
    designSize,
    backgroundColor,
    fps: positiveNumberOr(options.fps, 24),
    maxDurationMs: positiveNumberOr(options.maxDurationMs, 15_000),
    bitrateBps: positiveNumberOr(options.bitrateBps, 2_500_000),
    settle: { ...DEFAULT_SETTLE, ...options.settle },
    reportProgress: progressReporter(options.onProgress),
  };
}
