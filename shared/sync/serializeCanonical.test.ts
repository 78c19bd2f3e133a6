/*
 * Pins down the exact text of the canonical form, and the failures for values that it cannot hold.
 */
import { describe, expect, it } from 'vitest';
import { serializeCanonical } from './serializeCanonical';

describe('serializeCanonical', () => {
  it('writes the same text whatever order members were added in', () => {
    // Order follows UTF-16 code units: the emoji begins with the surrogate D83D, so it precedes
    // "ﬀ" at FB00, although its code point is higher.
    const written = '{"A":[1,null,null],"a":{"é":"\\u001f\\n\\"é\\ud800"},"ä":1e+21,"😀":0,"ﬀ":1e-7}';

    expect(
      serializeCanonical({
        ﬀ: 1e-7,
        '😀': -0,
        ä: 1e21,
        a: { é: '\u001f\n"é\ud800', gone: undefined },
        A: [1, undefined, null],
      }),
    ).toBe(written);
  });

  it('refuses what JSON would silently change, and says where it stands', () => {
    expect(() => serializeCanonical({ slides: [{ size: Number.NaN }] })).toThrow(
      'canonicalizeLibraryItem: non-finite number at "slides[0].size"',
    );
    expect(() => serializeCanonical(10n)).toThrow('value of type bigint cannot be canonicalized at "<root>"');
  });
});
