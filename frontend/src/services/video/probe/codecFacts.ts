/** High 10, High 4:2:2 and High 4:4:4. */
const DEEP_H264_PROFILES = ['6e', '7a', 'f4'];

/** The video, sequence and picture parameter sets. */
const HEVC_PARAMETER_SET_TYPES = [32, 33, 34];
const HEVC_ARRAY_COUNT_OFFSET = 22;

/** VP9 and AV1 state their depth. The others state a profile, and one that allows more than 8 bits counts as 10. */
export function bitDepthOfCodec(codec: string): number {
  const [family, profile = '', , depth] = codec.toLowerCase().split('.');

  if (family === 'vp09' || family === 'av01') return Number(depth) || 8;
  if (family === 'avc1' || family === 'avc3')
    return DEEP_H264_PROFILES.includes(profile.slice(0, 2)) ? 10 : 8;
  if (family === 'hvc1' || family === 'hev1') return profile.endsWith('1') ? 8 : 10;

  return 8;
}

/** HEVC carries transparency as a second layer, whose parameter sets stand in the configuration record. */
export function hasHevcAlphaLayer(record: DataView): boolean {
  let offset = HEVC_ARRAY_COUNT_OFFSET + 1;

  try {
    for (let arrays = record.getUint8(HEVC_ARRAY_COUNT_OFFSET); arrays > 0; arrays -= 1) {
      const isParameterSet = HEVC_PARAMETER_SET_TYPES.includes(record.getUint8(offset) & 0x3f);
      const unitCount = record.getUint16(offset + 1);
      offset += 3;

      for (let unit = 0; unit < unitCount; unit += 1) {
        const length = record.getUint16(offset);
        const layerId = length >= 2 ? (record.getUint16(offset + 2) >> 3) & 0x3f : 0;
        offset += 2 + length;

        if (offset > record.byteLength) return false;
        if (isParameterSet && layerId !== 0) return true;
      }
    }
  } catch {
    // The record ends before its own counts say it does.
  }

  return false;
}

const EBML_HEADER = 0x1a45dfa3;
const SEGMENT = 0x18538067;

/** How long a Matroska or WebM file says that it is. Nothing for another file, and for a recording that was never closed. */
export function declaredMatroskaBytes(start: Uint8Array): number | undefined {
  const view = new DataView(start.buffer, start.byteOffset, start.byteLength);
  if (start.length < 5 || view.getUint32(0) !== EBML_HEADER) return undefined;

  const header = readElementSize(view, 4);
  const segment = header && header.end + header.size;
  if (!segment || segment + 12 > start.length || view.getUint32(segment) !== SEGMENT) return undefined;

  const content = readElementSize(view, segment + 4);
  return content && content.end + content.size;
}

/** The leading zeros of the first byte tell how many more follow. All ones stand for a size that is not known. */
function readElementSize(view: DataView, offset: number): { size: number; end: number } | undefined {
  const length = Math.clz32(view.getUint8(offset)) - 23;
  if (length > 8 || offset + length > view.byteLength) return undefined;

  // The marking bit is taken off first, since with it the longest sizes are no exact numbers.
  let size = view.getUint8(offset) & (0xff >> length);
  for (let index = 1; index < length; index++) size = size * 256 + view.getUint8(offset + index);
  return size === 2 ** (7 * length) - 1 ? undefined : { size, end: offset + length };
}
