import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseEnv } from 'node:util';
import { readCloudSettings } from '@shared/config/cloudSettings';
import { expect, it } from 'vitest';

const EXAMPLE = parseEnv(readFileSync(join(import.meta.dirname, '../../../.env.example'), 'utf8'));

it('takes every variable of the example, and leaves the cloud off while they are empty', () => {
  const wrong = Object.fromEntries(Object.keys(EXAMPLE).map((name) => [name, 'not what it should be']));

  expect(readCloudSettings(EXAMPLE)).toEqual(readCloudSettings({}));
  expect(readCloudSettings(wrong).problems).toHaveLength(Object.keys(EXAMPLE).length);
});

it('names a malformed setting without its value, and keeps the others', () => {
  const { settings, problems } = readCloudSettings({
    KESRIN_API_URL: 'http://insecure.example',
    SMART_FEATURES_API_URL: 'https://features.example/',
    OV_FIREBASE_API_KEY: 'key',
    OV_FIREBASE_PROJECT_ID: 'project',
    OV_AUTH_EMULATOR: 'http://127.0.0.1:9099',
    OV_FIRESTORE_EMULATOR: 'https://elsewhere.example',
  });

  expect(problems).toEqual([
    'KESRIN_API_URL is not an https address',
    'OV_FIRESTORE_EMULATOR is not an address on this computer',
  ]);
  expect(settings).toMatchObject({
    webApiUrl: undefined,
    smartFeaturesUrl: 'https://features.example',
    firebase: { apiKey: 'key', authEmulator: 'http://127.0.0.1:9099', firestoreEmulator: undefined },
  });
});
