/*
 * Decides whether an encode kept the clear areas of its source, by drawing three frames of each at
 * 64 by 36 and comparing their alpha values pixel by pixel. Each track is sampled at the same
 * fractions of its own span, so the planes pair up by index. Only pixels that are fully clear in
 * the source count.
 */
import { type InputVideoTrack, VideoSampleSink } from 'mediabunny';

const SAMPLE_FRACTIONS = [0, 0.5, 0.9];
const SAMPLE_WIDTH = 64;
const SAMPLE_HEIGHT = 36;

/** A lossy alpha plane leaves a faint trace where nothing was. */
const MAX_KEPT_ALPHA = 8;
const MIN_KEPT_SHARE = 0.9;

async function sampleAlphaPlanes(track: InputVideoTrack): Promise<(Uint8ClampedArray | null)[]> {
  const context = new OffscreenCanvas(SAMPLE_WIDTH, SAMPLE_HEIGHT).getContext('2d', {
    willReadFrequently: true,
  });
  if (!context) throw new Error('no-2d-context');

  const start = await track.getFirstTimestamp();
  const span = (await track.computeDuration()) - start;
  const times = SAMPLE_FRACTIONS.map((fraction) => start + fraction * span);
  const planes: (Uint8ClampedArray | null)[] = [];

  for await (const sample of new VideoSampleSink(track).samplesAtTimestamps(times)) {
    // Without this, a frame with clear pixels would let the one drawn before it show through.
    context.reset();
    sample?.draw(context, 0, 0, SAMPLE_WIDTH, SAMPLE_HEIGHT);
    sample?.close();

    const { data } = context.getImageData(0, 0, SAMPLE_WIDTH, SAMPLE_HEIGHT);
    // Alpha is the fourth byte of each RGBA pixel. A time without a frame leaves null, so later
    // planes keep their index.
    planes.push(sample && data.filter((_, index) => index % 4 === 3));
  }

  return planes;
}

/** A source that shows no clear pixel in any sample cannot prove it, and counts as not kept. */
export async function isTransparencyKept(source: InputVideoTrack, output: InputVideoTrack): Promise<boolean> {
  if (!(await output.canBeTransparent())) return false;

  const sourcePlanes = await sampleAlphaPlanes(source);
  const outputPlanes = await sampleAlphaPlanes(output);
  let clear = 0;
  let kept = 0;

  for (const [sample, plane] of sourcePlanes.entries()) {
    for (const [pixel, alpha] of plane?.entries() ?? []) {
      if (alpha !== 0) continue;

      clear += 1;
      // A missing plane or pixel counts as opaque, and so as lost. Of 1000 clear pixels, 900 kept
      // pass and 899 do not.
      if ((outputPlanes[sample]?.[pixel] ?? 255) <= MAX_KEPT_ALPHA) kept += 1;
    }
  }

  return clear > 0 && kept / clear >= MIN_KEPT_SHARE;
}
