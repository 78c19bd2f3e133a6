/*
 * Makes a clip from a laid-out stage: it picks an encoder, waits for the media, draws the still
 * layers once, then encodes one composed picture for each frame time. Settings flow from the
 * options into every step, and the list of times fixes the frame count, the progress and the
 * reported duration. Decoder and canvases are released on every way out, and an encoder that has
 * started is cancelled if a frame fails. The abort signal is looked at only between steps and
 * frames.
 */
import type { ClipBytesPayload } from '@shared/thumbnails/capture';
import { sleep } from '@shared/utils/sleep';
import { withTimeout } from '@shared/utils/withTimeout';
import { probeEncoderSupport } from '@/services/video/encoderSupport';
import { refuseIfTainting } from '../capture/captureDrawing';
import { CaptureError, captureMediaLoadError } from '../capture/captureError';
import { waitForImageLoad } from '../capture/captureReadiness';
import { type ReadinessLimits, waitForVideoFrame } from '../oven/waitForRender';
import { type ClipFrameSource, createClipEncoder, openClipFrameSource } from './clipEncoder';
import { clipFrameTimes } from './clipFrameTimes';
import { type ClipOptions, type ClipSettings, clipSettingsOf } from './clipOptions';
import { compositeFrames } from './compositeFrames';

const NOTHING_TO_ANIMATE =
  'This preset has no video anywhere in its paint plan, so there is nothing to animate. This is a normal ' +
  "outcome, not a failure. An image-only preset's still IS its preview; ship the still and skip the clip.";

/** How far a recording has come when each step is done. */
const PROGRESS = { settled: 0.08, composited: 0.15, encoded: 0.97 };

async function chooseClipEncoder({ size, fps, bitrateBps }: ClipSettings) {
  if (typeof VideoEncoder === 'undefined') {
    throw new CaptureError(
      'video-encoder-unsupported',
      'Clip capture needs the platform video encoder, and this runtime has none, so no preview clip is possible.',
    );
  }

  const { codec, hardwareAcceleration } = await probeEncoderSupport({ ...size, frameRate: fps, bitrateBps });
  if (codec) return { codec, hardwareAcceleration, fps, bitrateBps };

  throw new CaptureError(
    'h264-encoder-unavailable',
    `Clip capture failed: no H.264 encoder configuration was accepted for ${size.width}x${size.height} at ${fps}fps / ${bitrateBps}bps on this machine.`,
  );
}

/** What is merely slow is let go; what has failed would leave a blank spot in every frame. */
async function settleMedia(stage: HTMLElement, limits: ReadinessLimits): Promise<void> {
  // The fallback makes a timeout resolve, so slow fonts do not stop the recording.
  await withTimeout(document.fonts.ready, limits.fontsTimeoutMs, { fallback: undefined });

  const images = [...stage.querySelectorAll('img')];
  const videos = [...stage.querySelectorAll('video')];
  const haveFailed = await Promise.all([
    ...images.map((image) => waitForImageLoad(image, limits.imagesTimeoutMs)),
    ...videos.map((video) => waitForVideoFrame(video, limits.videosTimeoutMs)),
  ]);

  // The results keep the order of the inputs, images before videos, so one index serves both
  // lists.
  const failed = [...images, ...videos].find((_, index) => haveFailed[index]);
  if (failed) throw captureMediaLoadError(failed);
  await sleep(limits.cssDelayMs);
}

async function openFramesOf(video: HTMLVideoElement): Promise<ClipFrameSource> {
  // A file that fails to open and one without a decodable video track end in the same error code;
  // only the former has a cause.
  const source = await openClipFrameSource(video.currentSrc || video.src).catch((error: unknown) => {
    throw captureMediaLoadError(video, error);
  });

  if (!source) throw captureMediaLoadError(video);
  return source;
}

/**
 * Records the first seconds of the design on a stage. Only its first video moves. The frames are decoded
 * from the file rather than played, so a busy machine makes the same clip, only later.
 */
export async function recordPresetClip(
  stage: HTMLElement,
  options: ClipOptions = {},
): Promise<ClipBytesPayload> {
  const { signal } = options;
  signal?.throwIfAborted();

  const settings = clipSettingsOf(options);
  const { size, fps, reportProgress } = settings;
  // Choosing the encoder first makes an unsupported machine fail before any waiting or drawing.
  const encoding = await chooseClipEncoder(settings);
  await settleMedia(stage, settings.settle);
  signal?.throwIfAborted();

  const videos = [...stage.querySelectorAll('video')];
  const [video] = videos;
  if (!video) throw new CaptureError('no-video-background', NOTHING_TO_ANIMATE);
  // Every video is probed, not just the moving one, because the others are drawn into the still
  // layers and one tainted canvas would spoil the output.
  videos.forEach(refuseIfTainting);
  reportProgress(PROGRESS.settled);

  // Leaving the function by return or throw disposes the compositor first and then the source, the
  // reverse of the order in which they were added.
  using resources = new DisposableStack();
  const source = await openFramesOf(video);
  // The method is handed over without its object, so dispose must not rely on this.
  resources.defer(source.dispose);
  const compositor = await compositeFrames(stage, video, settings);
  resources.defer(compositor.dispose);
  signal?.throwIfAborted();
  reportProgress(PROGRESS.composited);

  const times = clipFrameTimes(source, fps, settings.maxDurationMs / 1000);
  const encoder = await createClipEncoder(compositor.canvas, { ...encoding, frameCount: times.length });

  try {
    let index = 0;
    for await (const frame of source.frames(times)) {
      signal?.throwIfAborted();
      // A missing first frame means that the video gave nothing. Later gaps are tolerated and show
      // the layers alone.
      if (index === 0 && !frame) throw captureMediaLoadError(video);

      compositor.drawFrame(frame?.canvas);
      // Awaited before the loop asks for the next frame, as the canvas is shared and the decoded
      // frame is good only until then.
      await encoder.addFrame(index);
      index += 1;
      // Halfway through, this gives 0.15 + 0.82 * 0.5 = 0.56.
      reportProgress(PROGRESS.composited + ((PROGRESS.encoded - PROGRESS.composited) * index) / times.length);
    }
  } catch (error) {
    await encoder.cancel();
    throw error;
  }

  const bytes = await encoder.finish().catch((error: unknown) => {
    throw new CaptureError('encode-failed', 'Clip finalize failed', error);
  });
  reportProgress(1);
  // The duration follows from the frames encoded, not from the source: 192 frames at 24 fps make
  // 8000 ms.
  return { ...size, bytes, fps, durationMs: Math.round((times.length / fps) * 1000) };
}
