/*
 * Writes real files into a temporary folder and checks that the packaged `.env` takes its names
 * from the example and its values from the project's own file.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { expect, it } from 'vitest';
import { writePackagedSettings } from './packagedSettings';

it('packages the settings of the cloud and no credential', () => {
  const root = tempFolder();
  writeFileSync(join(root, '.env.example'), '# Where it is.\nAPI_URL=\nOTHER_URL=\n');
  // SIGNING_PASSWORD is not in the example, so it must stay out; OTHER_URL has no value here and
  // comes out empty.
  writeFileSync(join(root, '.env'), 'API_URL=https://api.example\nSIGNING_PASSWORD=secret\n');

  writePackagedSettings(root, join(root, 'out'));
  expect(readFileSync(join(root, 'out', '.env'), 'utf8')).toBe('API_URL=https://api.example\nOTHER_URL=\n');
});
