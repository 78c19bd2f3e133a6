import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { LICENSED_MARKER } from '@devcloud/onlineBibles/licensedBible';
import type { App } from '../harness/App';
import { isCaptureBrowserRunning } from '../harness/Desktop';
import { waitFor } from '../harness/waitFor';

/** The files in which licensed Bible text can be read, once the program that has quit has let go of its data folder. */
export async function filesWithLicensedText(app: App): Promise<string[]> {
  const { dataFolder } = app;
  await app.ended();
  await waitFor("the oven's browser to end", () => !isCaptureBrowserRunning(dataFolder));

  const forms = [Buffer.from(LICENSED_MARKER), Buffer.from(LICENSED_MARKER, 'utf16le')];
  return globSync('**/*', { cwd: dataFolder, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))
    .filter((path) => forms.some((form) => readFileSync(path).includes(form)));
}
