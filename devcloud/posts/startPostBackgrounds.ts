/*
 * Serves the files of the backgrounds folder beside this module by their names.
 */
import { readFile } from 'node:fs/promises';
import { basename, extname, join } from 'node:path';
import { Refusal } from '../frame/answers';
import type { ServiceFrame } from '../frame/ServiceFrame';

const TYPES: Record<string, string> = { '.json': 'application/json', '.jpg': 'image/jpeg' };

/** The public folder of background pictures. */
export function startPostBackgrounds(cloud: ServiceFrame): void {
  cloud.route('GET /post-backgrounds/v1/{file}', async (request) => {
    // Keeps only the last part of the name, so 'a/b.jpg' reads 'b.jpg' and the path stays in the
    // folder.
    const file = basename(request.param('file'));
    try {
      const bytes = await readFile(join(import.meta.dirname, 'backgrounds', file));
      return { headers: { 'Content-Type': TYPES[extname(file)] ?? 'application/octet-stream' }, bytes };
    } catch {
      // Any failed read ends here, not only a missing file.
      throw new Refusal(404, 'NO_SUCH_FILE');
    }
  });
}
