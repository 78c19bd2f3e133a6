import {
  Conversion,
  type ConversionAudioOptions,
  type ConversionVideoOptions,
  canEncodeAudio,
  type InputAudioTrack,
  type InputVideoTrack,
  Mp4OutputFormat,
  Output,
  Quality,
  StreamTarget,
  type StreamTargetChunk,
  WebMOutputFormat,
} from 'mediabunny';
import { openRangeInput, type ReadRange } from '../probe/rangeInput';
import { createFrameProcessor } from './frameProcessor';
import type { PauseGate } from './PauseGate';
import { readInBlocks } from './readInBlocks';
import type { NormalizeWorkerJob } from './workerProtocol';

/** Half of what the main process takes in one write. */
const NORMALIZE_CHUNK_SIZE = 4 * 1024 ** 2;
const AUDIO_BITRATE = 128_000;
const KEY_FRAME_SECONDS = 2;

interface EncodeIo {
  read: ReadRange;
  /** The encode waits for it, so the output never piles up in memory. */
  write(chunk: StreamTargetChunk): Promise<void>;
  onProgress(fraction: number): void;
  gate: PauseGate;
}

/** The toolkit holds the decoder to the same preference, and a preference for hardware is really a demand. */
async function accelerationFor(track: InputVideoTrack, { hardwareAcceleration }: NormalizeWorkerJob) {
  const config = await track.getDecoderConfig();
  const support = config && (await VideoDecoder.isConfigSupported({ ...config, hardwareAcceleration }));

  return support?.supported ? hardwareAcceleration : 'no-preference';
}

async function videoOptionsOf(
  job: NormalizeWorkerJob,
  track: InputVideoTrack,
): Promise<ConversionVideoOptions> {
  return {
    codec: job.alpha ? 'vp9' : 'avc',
    alpha: job.alpha ? 'keep' : 'discard',
    width: job.width,
    height: job.height,
    fit: 'contain',
    allowTransformationMetadata: false,
    frameRate: job.frameRate ?? undefined,
    quality: new Quality({ bitrate: job.bitrateBps }),
    keyFrameInterval: KEY_FRAME_SECONDS,
    hardwareAcceleration: await accelerationFor(track, job),
    process: job.adjust && createFrameProcessor(job.adjust),
  };
}

async function audioOptionsOf(
  job: NormalizeWorkerJob,
  track: InputAudioTrack,
): Promise<ConversionAudioOptions> {
  const quality = new Quality({ bitrate: AUDIO_BITRATE });

  if (job.alpha) return { codec: 'opus', quality };
  if ((await track.getCodec()) === 'aac') return { codec: 'aac' };

  if (!(await canEncodeAudio('aac'))) (await import('@mediabunny/aac-encoder')).registerAacEncoder();
  return { codec: 'aac', quality };
}

async function assertNothingIsLost(conversion: Conversion, job: NormalizeWorkerJob): Promise<void> {
  const { input, isValid, utilizedTracks, discardedTracks } = conversion;

  if (!isValid || !utilizedTracks.some((track) => track.isVideoTrack())) {
    throw new Error(`conversion-invalid:${discardedTracks.map(({ reason }) => reason).join() || 'unknown'}`);
  }

  // The toolkit would go on without sound that it cannot convert, and a master takes the original's place.
  const sound = await input.getPrimaryAudioTrack();
  if (job.kind === 'master' && sound && !utilizedTracks.includes(sound)) throw new Error('audio-lost');
}

export async function encodeNormalizeJob(job: NormalizeWorkerJob, io: EncodeIo): Promise<void> {
  const output = new Output({
    // With its index at the front, a file would have to be held in memory until it is complete.
    format: job.alpha ? new WebMOutputFormat() : new Mp4OutputFormat({ fastStart: false }),
    target: new StreamTarget(new WritableStream({ write: io.write }), {
      chunked: true,
      chunkSize: NORMALIZE_CHUNK_SIZE,
    }),
  });

  const conversion = await Conversion.init({
    input: openRangeInput(readInBlocks(io.read)),
    output,
    video: (track) => videoOptionsOf(job, track),
    audio: (track) => audioOptionsOf(job, track),
    showWarnings: false,
  });
  await assertNothingIsLost(conversion, job);

  conversion.onProgress = io.onProgress;
  while (conversion.state === 'idle') await conversion.execute({ pauseSignal: await io.gate.nextRun() });
}
