/*
 * Saves and reloads settings through fresh stores on one folder, then tries a broken and an
 * unreadable document.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { expect, test } from 'vitest';
import { initializeStore } from './store';

test('keeps what it is given, and starts anew only from a damaged document', () => {
  const folder = tempFolder();
  const path = join(folder, 'settings.json');

  initializeStore(folder).set('window', { width: 900 });
  // This store must have read `window` from disk, or its save would drop it.
  initializeStore(folder).set('link', true);
  expect(initializeStore(folder).get('window')).toEqual({ width: 900 });
  expect(JSON.parse(readFileSync(path, 'utf8'))).toEqual({ window: { width: 900 }, link: true });

  writeFileSync(path, '{"window":');
  expect(initializeStore(folder).get('window')).toBeUndefined();

  const unreadable = tempFolder();
  // A folder in the file's place fails with something other than ENOENT.
  mkdirSync(join(unreadable, 'settings.json'));
  expect(() => initializeStore(unreadable)).toThrow();
});
