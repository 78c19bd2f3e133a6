import { clamp } from '@shared/utils/clamp';

const MAX_SEEK_POINTS = 4;
const SEEK_STEP_SECONDS = 2;

/** A seek to the very end shows no frame. */
const END_MARGIN_SECONDS = 0.25;

const MIN_VISIBLE_ALPHA = 16;
const MIN_GOOD_LUMA = 18;
const MIN_DIM_LUMA = 6;

/** An overlay may be a single line of text, so very little of it has to be solid. */
const MIN_OVERLAY_COVERAGE = 0.02;

interface FrameStats {
  meanLuma: number;
  meanAlpha: number;
  /** The share of pixels that are solid. */
  coverage: number;
}

/** The moments at which to look for a poster, in seconds. Videos often open on a fade from black. */
export function posterSeekPoints(duration: number): number[] {
  if (!Number.isFinite(duration) || duration <= 0) return [0];

  const last = duration - END_MARGIN_SECONDS;
  if (last <= 1) return [duration / 2];

  const first = clamp(duration / 10, 1, 5);
  return Array.from({ length: MAX_SEEK_POINTS }, (_, step) => first + step * SEEK_STEP_SECONDS).filter(
    (time) => time <= last,
  );
}

export function measureFrameStats(rgba: Uint8ClampedArray): FrameStats {
  const pixels = Math.max(1, rgba.length / 4);
  const sums = { luma: 0, alpha: 0, solid: 0 };

  for (let offset = 0; offset < rgba.length; offset += 4) {
    const [red = 0, green = 0, blue = 0, alpha = 0] = rgba.subarray(offset, offset + 4);

    sums.luma += 0.299 * red + 0.587 * green + 0.114 * blue;
    sums.alpha += alpha;
    if (alpha >= 250) sums.solid += 1;
  }

  return { meanLuma: sums.luma / pixels, meanAlpha: sums.alpha / pixels, coverage: sums.solid / pixels };
}

/** A dim frame serves only when the video has no good one. */
export function judgeFrame({ meanLuma, meanAlpha, coverage }: FrameStats): 'good' | 'dim' | 'blank' {
  const isVisible = meanAlpha >= MIN_VISIBLE_ALPHA;

  // The mean brightness of an overlay says nothing, since most of it is not there.
  const isOverlay = coverage < 0.98;
  if (isOverlay) return isVisible || coverage >= MIN_OVERLAY_COVERAGE ? 'good' : 'blank';

  if (meanLuma >= MIN_GOOD_LUMA) return 'good';
  return meanLuma >= MIN_DIM_LUMA ? 'dim' : 'blank';
}
