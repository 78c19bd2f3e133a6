import type { ClipBytesPayload } from '@shared/thumbnails/capture';
import { refuseIfTainting } from '@/renderer/capture/captureDrawing';
import { CaptureError, captureMediaLoadError } from '@/renderer/capture/captureError';
import { probeEncoderSupport } from '@/services/video/encoderSupport';
import { createClipEncoder, openClipFrameSource } from './clipEncoder';
import { clipFrameTimes } from './clipFrameTimes';
import { compositeFrames } from './compositeFrames';

const OVEN_CLIP_SIZE = { width: 640, height: 360 };
const FPS = 24;
const MAX_SECONDS = 8;
const BITRATE_BPS = 900_000;

async function chooseClipEncoder() {
  if (typeof VideoEncoder === 'undefined') {
    const message = 'Clip capture needs the platform video encoder, and this runtime has none.';
    throw new CaptureError('video-encoder-unsupported', message);
  }

  const { codec, hardwareAcceleration } = await probeEncoderSupport({
    ...OVEN_CLIP_SIZE,
    frameRate: FPS,
    bitrateBps: BITRATE_BPS,
  });
  if (codec) return { codec, hardwareAcceleration, fps: FPS, bitrateBps: BITRATE_BPS };

  const { width, height } = OVEN_CLIP_SIZE;
  throw new CaptureError(
    'h264-encoder-unavailable',
    `Clip capture failed: no H.264 encoder configuration was accepted for ${width}x${height} at ${FPS}fps / ${BITRATE_BPS}bps on this machine.`,
  );
}

/**
 * Records the first seconds of the design on a stage that has been painted. Only its first video moves. The
 * frames are decoded from the file rather than played, so a busy machine makes the same clip, only later.
 */
export async function recordPresetClip(stage: HTMLElement, signal: AbortSignal): Promise<ClipBytesPayload> {
  const encoding = await chooseClipEncoder();
  const videos = [...stage.querySelectorAll('video')];
  const [video] = videos;
  if (!video) {
    const message = 'This preset has no video anywhere in its paint plan, so there is nothing to animate.';
    throw new CaptureError('no-video-background', message);
  }
  videos.forEach(refuseIfTainting);

  const source = await openClipFrameSource(video.currentSrc || video.src).catch((error: unknown) => {
    throw captureMediaLoadError(video, error);
  });
  if (!source) throw captureMediaLoadError(video);

  await using resources = new AsyncDisposableStack();
  resources.defer(source.dispose);
  signal.throwIfAborted();

  const compositor = await compositeFrames(stage, video, OVEN_CLIP_SIZE);
  resources.defer(compositor.dispose);

  const times = clipFrameTimes(source, FPS, MAX_SECONDS);
  const encoder = await createClipEncoder(compositor.canvas, { ...encoding, frameCount: times.length });

  try {
    let isFirst = true;
    for await (const frame of source.frames(times)) {
      signal.throwIfAborted();
      if (isFirst && !frame) throw captureMediaLoadError(video);

      isFirst = false;
      compositor.drawFrame(frame?.canvas);
      await encoder.addFrame();
    }
  } catch (error) {
    await encoder.cancel();
    throw error;
  }

  const bytes = await encoder.finish().catch((error: unknown) => {
    throw new CaptureError('encode-failed', 'Clip finalize failed', error);
  });
  return { ...OVEN_CLIP_SIZE, bytes, fps: FPS, durationMs: Math.round((times.length / FPS) * 1000) };
}
