/*
 * Pins down the exact refusal texts of the frame check and the role that a frame ends up with.
 */
import { expect, test } from 'vitest';
import { normalizeFrame, validateFrame } from './engineFrame';

// Each row passes the checks before the one it fails. The last shows that layers count from 0: the
// second is "Layer 1".
test.each([
  [null, 'Frame must be an object'],
  [{ frameId: '' }, 'frameId is required and must be a non-empty string'],
  [{ frameId: 'a' }, 'output is required and must be a non-empty string'],
  [{ frameId: 'a', output: 'MAIN', layers: [] }, 'layers must be a non-empty array'],
  [{ frameId: 'a', output: 'MAIN', layers: [{ type: 'TEXT' }, {}] }, 'Layer 1 must have a type property'],
])('refuses the engine frame %j', (candidate, error) => {
  expect(validateFrame(candidate)).toEqual({ ok: false, error });
});

test('an engine frame gets its role under both names', () => {
  expect(normalizeFrame({ outputType: 'STREAM' })).toEqual({ output: 'STREAM', outputType: 'STREAM' });
  expect(normalizeFrame({})).toEqual({ output: 'MAIN', outputType: 'MAIN' });
});
