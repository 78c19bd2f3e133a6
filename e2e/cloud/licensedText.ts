import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { LICENSED_MARKER } from '@devcloud/onlineBibles/licensedBible';
import type { App } from '../harness/App';

/** The files of the data folder in which licensed Bible text can be read. */
export function filesWithLicensedText({ dataFolder }: App): string[] {
  const forms = [Buffer.from(LICENSED_MARKER), Buffer.from(LICENSED_MARKER, 'utf16le')];
  return globSync('**/*', { cwd: dataFolder, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))
    .filter((path) => forms.some((form) => readFileSync(path).includes(form)));
}
