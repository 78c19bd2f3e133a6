/*
 * Checks openSignedConfig against one answer with a fixed key and signature, first as it is and
 * then damaged in several ways.
 */
import { expect, it } from 'vitest';
import { openSignedConfig } from './openSignedConfig';

// Made with openssl, which signed the compact text of the configuration.
const PUBLIC_KEY = 'gkzmiuByRafg9avroa/lLqgWPFv1N7ROwR5acNnsUlM=';
const SIGNATURE = '/WUnFwbXmVwwlTHevzoJfmBkt+90eVCduIv06WYrK2c734bR8Nn+nacyuZMJZajY8BNW3dSxNykGH9PPtL/xCQ==';

/**
 * Parsed and written again, 1.0 becomes 1, 1e2 becomes 100, 0.0000001 becomes 1e-7, and the keys
 * of tours come out as 2, 10, b, a. String.raw leaves the escapes for JSON.parse to read.
 */
const ANSWER = String.raw`{
  "config": {
    "schemaVersion": 1.0,
    "generatedAt": "2026-01-02T03:04:05.678Z",
    "tours": { "b": 1e2, "10": 0.0000001, "a": "\u0007\/", "2": "caf\u00E9" },
    "minSupportedAppVersion": "9.0.0"
  },
  "signatureBase64": "${SIGNATURE}"
}`;

it('checks the signature against the compact text, however the answer was written, and fills gaps', () => {
  expect(openSignedConfig(JSON.parse(ANSWER), PUBLIC_KEY)).toMatchObject({
    tours: { 2: 'café' },
    minSupportedAppVersion: '9.0.0',
    mediaSyncEnabled: false,
    telemetry: { globalSampleRate: 0.05, disabledEvents: [] },
  });
});

it.each([
  ['another value', ANSWER.replace('9.0.0', '0.0.0')],
  [
    'another order',
    ANSWER.replace('"schemaVersion": 1.0,', '').replace('"9.0.0"', '"9.0.0", "schemaVersion": 1'),
  ],
  ['a signature that was cut short', ANSWER.replace('xCQ==', '')],
  ['no configuration', `{ "signatureBase64": "${SIGNATURE}" }`],
  ['nothing', 'null'],
])('refuses %s', (_name, answer) => {
  expect(openSignedConfig(JSON.parse(answer), PUBLIC_KEY)).toBeNull();
});

// The key decodes to three bytes, which createPublicKey refuses by throwing, and isSigned turns
// that into false.
it('refuses everything by a key of the wrong length', () => {
  expect(openSignedConfig(JSON.parse(ANSWER), 'gkzm')).toBeNull();
});
