import { orThrow } from '@shared/bridge/contract';
import type { VideoInfo } from '@shared/media/manifest';
import { withVideoAlpha } from '@shared/media/videoAlphaFlag';
import { EncodedPacketSink, type Input, type InputVideoTrack } from 'mediabunny';
import { bitDepthOfCodec, declaredMatroskaBytes, hasHevcAlphaLayer } from './codecFacts';
import { openRangeInput } from './rangeInput';

// This module brings the media toolkit with it, so it is only ever imported on demand.

const MATROSKA_HEAD_BYTES = 4096;

/** How much of the length that a file declares may be missing before it counts as cut short. */
const MISSING_SECONDS_TOLERATED = 1;

/** Lends a library file's video track to `use`, and closes the file afterwards. */
export async function withVideoTrack<Value>(
  relPath: string,
  use: (track: InputVideoTrack) => Promise<Value>,
): Promise<Value> {
  using input = openRangeInput((start, end) => orThrow(window.mediaAPI.readRange(relPath, start, end)));

  const track = await input.getPrimaryVideoTrack();
  if (!track) throw new Error('file has no video track');

  return await use(track);
}

async function canBeTransparent(track: InputVideoTrack): Promise<boolean> {
  if (await track.canBeTransparent()) return true;
  if ((await track.getCodec()) !== 'hevc') return false;

  const record = (await track.getDecoderConfig())?.description;
  if (!record) return false;

  return hasHevcAlphaLayer(
    ArrayBuffer.isView(record)
      ? new DataView(record.buffer, record.byteOffset, record.byteLength)
      : new DataView(record),
  );
}

/** Sound of a kind that the toolkit cannot name is still sound, and must not be dropped unnoticed. */
async function audioCodecOf(input: Input): Promise<string | null> {
  const track = await input.getPrimaryAudioTrack();

  return track && ((await track.getCodecParameterString()) ?? 'unknown');
}

/** From the first picture or sound that is shown, as an encode begins there. */
async function playedSeconds(input: Input): Promise<number> {
  return (await input.computeDuration()) - Math.max(0, await input.getFirstTimestamp());
}

export async function readVideoInfo(track: InputVideoTrack): Promise<VideoInfo> {
  const measured = (value: number) => (Number.isFinite(value) ? Math.max(0, Math.round(value)) : 0);
  const codec = (await track.getCodecParameterString()) ?? '';
  const { averagePacketRate, averageBitrate } = await track.computePacketStats();

  const info = {
    width: measured(await track.getDisplayWidth()),
    height: measured(await track.getDisplayHeight()),
    fps: measured(averagePacketRate * 1000) / 1000,
    codec,
    bitDepth: bitDepthOfCodec(codec),
    durationMs: measured((await playedSeconds(track.input)) * 1000),
    bitrateBps: measured(averageBitrate),
    audioCodec: await audioCodecOf(track.input),
    hdr: await track.hasHighDynamicRange(),
  };

  return withVideoAlpha(info, await canBeTransparent(track));
}

/** The frames that are shown. A clip trimmed without an encode keeps some before its start, only to decode from. */
export async function countVideoFrames(track: InputVideoTrack): Promise<number> {
  let frames = 0;

  for await (const packet of new EncodedPacketSink(track).packets(undefined, undefined, {
    metadataOnly: true,
  })) {
    if (packet.timestamp >= 0 || packet.timestamp + packet.duration > 0) frames += 1;
  }

  return frames;
}

/**
 * An interrupted copy or download: the file's start promises frames that its end does not hold. Matroska's length counts
 * subtitles too, which may go on after the picture, so such a file is measured in bytes.
 */
export async function isCutShort(track: InputVideoTrack, relPath: string): Promise<boolean> {
  const lastFrame = await new EncodedPacketSink(track).getPacket(Infinity);
  if (!lastFrame) return true;

  const start = await orThrow(window.mediaAPI.readRange(relPath, 0, MATROSKA_HEAD_BYTES));
  const declaredBytes = declaredMatroskaBytes(start.bytes);
  if (declaredBytes) return start.totalSize < declaredBytes;

  const declared = (await track.input.getDurationFromMetadata()) ?? 0;
  return declared - (await track.input.computeDuration()) > MISSING_SECONDS_TOLERATED;
}
