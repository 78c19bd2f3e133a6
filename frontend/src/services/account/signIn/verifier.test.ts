/*
 * Checks the challenge against a known pair, and the length and alphabet of a secret.
 */
import { expect, test } from 'vitest';
import { challengeOf, randomSecret } from './verifier';

test('makes the challenge that RFC 7636 gives for its sample verifier', async () => {
  expect(await challengeOf('dBjftJeZ4CVP-mB92K27uhbUJU1p1r_wW1gFWFOEjXk')).toBe(
    'E9Melhoa2OwvFrEMTJguCHaoeK1t8URWbuGJSstw-cM',
  );
  // 32 bytes make 44 base64 characters, one of them padding.
  expect(randomSecret(32)).toMatch(/^[\w-]{43}$/);
});
