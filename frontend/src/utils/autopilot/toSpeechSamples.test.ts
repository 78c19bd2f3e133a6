/*
 * Checks the length, scaling and clamping of the converted sound.
 */
import { expect, test } from 'vitest';
import { toSpeechSamples } from './toSpeechSamples';

test('a block of captured sound keeps every third sample, in 16 bits', () => {
  const captured = new Float32Array(4096);
  captured.set([1, 0.9, 0.9, -1, 0.9, 0.9, 0.5, 0.9, 0.9, -3]);

  const bytes = toSpeechSamples(captured);
  // 4096 / 3 leaves 1365 whole samples of two bytes each.
  expect(bytes).toHaveLength(2730);
  const view = new DataView(bytes.buffer);
  // 0.5 * 32,767 is 16,383.5, which loses its fraction, and -3 is clamped to -1.
  expect([0, 2, 4, 6, 8].map((at) => view.getInt16(at, true))).toEqual([32_767, -32_768, 16_383, -32_768, 0]);
});
