/*
 * Checks the exact list of sources, order included, for a page served over `http:` and for one
 * opened from `file:` with cloud settings and a font service.
 */
import { readCloudSettings } from '@shared/config/cloudSettings';
import { expect, it } from 'vitest';
import { connectionSources } from './connections';

const { settings } = readCloudSettings({
  KESRIN_API_URL: 'https://api.example/v1',
  OV_FIREBASE_API_KEY: 'key',
  OV_FIREBASE_PROJECT_ID: 'ours',
  OV_FIREBASE_DATABASE_URL: 'https://ours.db.example',
  OV_AUTH_EMULATOR: 'http://localhost:9099',
});

it('lets a page reach its schemes and the services that are set up, and never every file', () => {
  const own = ['data:', 'blob:', 'media:', 'app:', 'thumbnail:'];

  expect(connectionSources({ protocol: 'http:' })).toEqual(["'self'", ...own]);
  // The sign-in emulator takes the place of Google's sign-in hosts, while documents keep the
  // hosted address. The database adds a wildcard for its sibling servers, and addresses lose their
  // paths.
  expect(connectionSources({ protocol: 'file:' }, settings, 'https://fonts.example/v2')).toEqual([
    ...own,
    'https://api.example',
    'wss://api.example',
    'http://localhost:9099',
    'ws://localhost:9099',
    'https://firestore.googleapis.com',
    'https://ours.db.example',
    'https://*.db.example',
    'wss://ours.db.example',
    'wss://*.db.example',
    'https://fonts.example',
    'https://fonts.gstatic.com',
  ]);
});
