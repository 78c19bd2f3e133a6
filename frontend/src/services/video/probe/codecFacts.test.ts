/*
 * Checks what is read from codec strings and raw header bytes, using small handmade records in
 * place of real files.
 */
import { expect, test } from 'vitest';
import { bitDepthOfCodec, declaredMatroskaBytes, hasHevcAlphaLayer } from './codecFacts';

test.each([
  ['avc1.640028', 8],
  ['avc1.6E0028', 10],
  ['vp09.02.10.10', 10],
  ['av01.0.04M.08', 8],
  ['hvc1.1.6.L93.B0', 8],
  ['hvc1.2.4.L120.B0', 10],
  ['vp8', 8],
])('%s has %i bits', (codec, depth) => {
  expect(bitDepthOfCodec(codec)).toBe(depth);
});

test('an HEVC record shows transparency by a whole parameter set of a second layer', () => {
  // The 22 zeros fill the space before the array count, which is the first byte given.
  const recordOf = (...arrays: number[]) =>
    new DataView(new Uint8Array([...new Array(22).fill(0), ...arrays]).buffer);
  // Each unit is a length of 3, a two-byte header and one byte of content. The header's last byte
  // sets the layer: 0x01 gives 0 and 0x09 gives 1.
  const baseLayer = [0, 3, 0x42, 0x01, 0xff];
  const secondLayer = [0, 3, 0x42, 0x09, 0xff];

  expect(hasHevcAlphaLayer(recordOf(1, 0xa1, 0, 2, ...baseLayer, ...secondLayer))).toBe(true);
  expect(hasHevcAlphaLayer(recordOf(1, 0xa1, 0, 1, ...baseLayer))).toBe(false);
  expect(hasHevcAlphaLayer(recordOf(1, 0xa1, 0, 1, ...secondLayer.slice(0, -1)))).toBe(false);
  expect(hasHevcAlphaLayer(recordOf())).toBe(false);
});

// The segment's content starts at byte 18 and declares 257 bytes, which makes 275.
test.each([
  [
    'a complete one',
    [0x1a, 0x45, 0xdf, 0xa3, 0x81, 0, 0x18, 0x53, 0x80, 0x67, 0x01, 0, 0, 0, 0, 0, 1, 1],
    275,
  ],
  [
    'one that was never closed',
    [0x1a, 0x45, 0xdf, 0xa3, 0x81, 0, 0x18, 0x53, 0x80, 0x67, 0x01, ...Array(7).fill(255)],
    undefined,
  ],
  ['an MP4', [0, 0, 0, 24, 0x66, 0x74, 0x79, 0x70], undefined],
])('reads the size that a Matroska file declares: %s', (_, bytes, size) => {
  expect(declaredMatroskaBytes(new Uint8Array(bytes))).toBe(size);
});
