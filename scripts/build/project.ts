/*
 * Works out the project's folders and import aliases from this file's own place, whatever the
 * working directory, and reads package.json once, when the module is first loaded.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

export const ROOT = join(import.meta.dirname, '..', '..');
export const DIST = join(ROOT, 'dist');

export const MANIFEST: { version: string; dependencies: Record<string, string> } = JSON.parse(
  readFileSync(join(ROOT, 'package.json'), 'utf8'),
);

export const ALIASES = {
  '@cloud': join(ROOT, 'cloud'),
  '@devcloud': join(ROOT, 'devcloud'),
  '@shared': join(ROOT, 'shared'),
  '@shell': join(ROOT, 'shell'),
  '@backend': join(ROOT, 'backend'),
  '@': join(ROOT, 'frontend', 'src'),
};
