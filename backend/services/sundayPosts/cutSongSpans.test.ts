/*
 * Pins the exact edges of what is cut around a song or verse, to the millisecond, and the errors
 * for bad input.
 */
import { expect, it, test } from 'vitest';
import { cutSongSpans } from './cutSongSpans';

const SPAN = { startMs: 1_000_000, endMs: 2_000_000 };

// After a song the edge is 6,000 ms of tail plus 4,000 of lag, so 10,000 is cut and 10,001 kept.
// After a verse it is 30,000 plus 4,000.
test.each([
  ['before a song', 'song', { endMs: SPAN.startMs - 1 }, { endMs: SPAN.startMs }],
  ['after a song', undefined, { startMs: SPAN.endMs + 10_001 }, { startMs: SPAN.endMs + 10_000 }],
  ['before a verse', 'verse', { endMs: SPAN.startMs - 60_001 }, { endMs: SPAN.startMs - 60_000 }],
  ['after a verse', 'verse', { startMs: SPAN.endMs + 34_001 }, { startMs: SPAN.endMs + 34_000 }],
] as const)('a chunk just %s is speech, and one a millisecond nearer is not', (_case, kind, clear, near) => {
  // The side not under test lies far out, so one edge alone decides.
  const chunks = [clear, near].map((times, index) => ({
    id: String(index),
    startMs: 'startMs' in times ? times.startMs : 0,
    endMs: 'endMs' in times ? times.endMs : 9_000_000,
  }));

  expect(cutSongSpans(chunks, [{ ...SPAN, kind }])).toEqual({ kept: [chunks[0]], droppedIds: ['1'] });
});

it('throws at a span or an allowance that makes no sense, rather than leave singing in', () => {
  // There are no chunks here, so the checks must throw even with nothing to cut.
  const cut = (span: object, options = {}) => cutSongSpans([], [{ ...SPAN, ...span }], options);

  expect(() => cut({ endMs: 0 })).toThrow('every span needs finite startMs <= endMs');
  expect(() => cut({ endMs: Number.NaN })).toThrow('every span needs finite startMs <= endMs');
  expect(() => cut({ kind: 'sermon' })).toThrow('a span kind is song or verse');
  expect(() => cut({}, { tailGuardMs: -1 })).toThrow('tailGuardMs must be a finite number >= 0');
});
