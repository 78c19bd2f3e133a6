import {
  ALL_FORMATS,
  BufferTarget,
  CanvasSink,
  CanvasSource,
  Input,
  Mp4OutputFormat,
  Output,
  UrlSource,
  type WrappedCanvas,
} from 'mediabunny';

const KEY_FRAME_INTERVAL_SECONDS = 2;

export interface ClipFrameSource {
  durationSeconds: number;
  firstTimestamp: number;
  /** The upright frames at these times, in order. Each is good only until the next is asked for. */
  frames(timestamps: number[]): AsyncIterable<WrappedCanvas | null>;
  dispose(): void;
}

interface ClipEncoderOptions {
  codec: string;
  hardwareAcceleration: HardwareAcceleration;
  bitrateBps: number;
  fps: number;
  frameCount: number;
}

/** Null for a file without a video track that can be decoded. */
export async function openClipFrameSource(url: string): Promise<ClipFrameSource | null> {
  const input = new Input({
    formats: ALL_FORMATS,
    source: new UrlSource(url, { getRetryDelay: () => null }),
  });
  let source: ClipFrameSource | null = null;

  try {
    const track = await input.getPrimaryVideoTrack();
    if (!track || !(await track.canDecode())) return null;

    const sink = new CanvasSink(track, { poolSize: 2, alpha: await track.canBeTransparent() });
    source = {
      durationSeconds: (await track.getDurationFromMetadata()) || (await track.computeDuration()),
      firstTimestamp: await track.getFirstTimestamp(),
      frames: (timestamps) => sink.canvasesAtTimestamps(timestamps),
      dispose: () => input.dispose(),
    };
    return source;
  } finally {
    if (!source) input.dispose();
  }
}

/** Turns the successive pictures of a canvas into an H.264 file in memory that plays from its first bytes. */
export async function createClipEncoder(canvas: HTMLCanvasElement, options: ClipEncoderOptions) {
  const { fps, frameCount, hardwareAcceleration } = options;
  const output = new Output({
    format: new Mp4OutputFormat({ fastStart: 'in-memory' }),
    target: new BufferTarget(),
  });
  const source = new CanvasSource(canvas, {
    codec: 'avc',
    fullCodecString: options.codec,
    bitrate: options.bitrateBps,
    keyFrameInterval: KEY_FRAME_INTERVAL_SECONDS,
    latencyMode: 'quality',
    hardwareAcceleration,
  });
  const cancel = () => output.cancel().catch(() => {});
  let framesAdded = 0;

  try {
    output.addVideoTrack(source, { frameRate: fps, maximumPacketCount: frameCount });
    await output.start();
  } catch (error) {
    await cancel();
    throw error;
  }

  return {
    cancel,

    /** Encodes what the canvas shows now. */
    async addFrame(index: number): Promise<void> {
      if (index !== framesAdded) {
        throw new Error(`clip encoder: frame index ${index} out of order (expected ${framesAdded})`);
      }

      framesAdded += 1;
      await source.add(index / fps, 1 / fps);
    },

    async finish(): Promise<Uint8Array> {
      source.close();
      await output.finalize();

      if (!output.target.buffer) throw new Error('clip-finalize-produced-no-buffer');
      return new Uint8Array(output.target.buffer);
    },
  };
}
