/*
 * Checks that values come through `encode` and `decode` as they would through a structured clone,
 * with generated values and a few chosen ones. `roundTrip` takes the place of the transport,
 * passing text on as it is and a parcel as its bytes. The remaining tests fix which form a value
 * takes, and what is refused.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { decode, encode } from './codec';
import { isTicket } from './wire';

async function roundTrip(value: unknown): Promise<unknown> {
  const encoded = encode(value);
  return decode(typeof encoded === 'string' ? encoded : await encoded.bytes());
}

it('gives back what structured cloning would', async () => {
  // The key `__proto__` is there because plain assignment to it would set a prototype instead of
  // adding a property.
  const values = fc.anything({
    withBigInt: true,
    withDate: true,
    withMap: true,
    withSet: true,
    withTypedArray: true,
    key: fc.constantFrom('a', 'b', '__proto__', '0'),
    values: [
      fc.boolean(),
      fc.integer(),
      fc.string({ unit: 'binary' }),
      fc.constantFrom(undefined, null, Number.NaN),
    ],
  });

  await fc.assert(
    fc.asyncProperty(values, async (value) => {
      expect(await roundTrip(value)).toEqual(structuredClone(value));
    }),
  );
});

it('sends only the bytes that a view covers, and long text as a parcel', async () => {
  // The view covers only the middle two of four bytes. It also goes in as a Buffer and comes out
  // as a plain Uint8Array.
  const pool = new Uint8Array([1, 2, 3, 4]);
  expect(await roundTrip(Buffer.from(pool.buffer, 1, 2))).toStrictEqual(new Uint8Array([2, 3]));

  // These 13 characters repeated make 130,000, above the limit of 65,536. The `é` takes two bytes
  // in UTF-8, so a parcel that gave its text's length in characters would be cut short.
  const lyrics = 'Hallelujah é '.repeat(10_000);
  expect(encode(lyrics)).toBeInstanceOf(Blob);
  expect(await roundTrip(lyrics)).toBe(lyrics);
});

it('sends the sound of a moment as text, and larger bytes as a parcel', async () => {
  expect(encode(new Uint8Array(2730))).toBeTypeOf('string');

  // Of 16,000 and 20,000 bytes, each is above the limit for text, so the second must be found
  // behind the first.
  const samples = { left: new Float64Array(2000).fill(0.5), right: new Uint8Array(20_000).fill(7) };
  expect(encode(samples)).toBeInstanceOf(Blob);
  expect(await roundTrip(samples)).toEqual(samples);
});

it('refuses a function', () => {
  expect(() => encode({ onDone() {} })).toThrow('cannot be sent');
});

it.each([[['plain']], [[undefined]]])('writes no message that looks like a ticket: %j', (args) => {
  expect(isTicket(String(encode({ channel: 'test', args })))).toBe(false);
});
