/*
 * Keeps published files in memory and serves them by name, with a 404 for a name that was not
 * published. Each version adds its own zip, while latest.yml is overwritten and so describes the
 * last one published.
 */
import { createHash, randomBytes } from 'node:crypto';
import type { ServiceFrame } from '../frame/ServiceFrame';

const RELEASE_BYTES = 200_000;

/** The folder of published releases, as the packager writes it. Its installers install nothing. */
export function startReleases(cloud: ServiceFrame) {
  const files = new Map<string, string | Uint8Array>();

  cloud.route('GET /releases/{file}', (request) => {
    const bytes = files.get(request.param('file'));
    return bytes === undefined ? { status: 404 } : { bytes };
  });

  return {
    publish(version: string): void {
      const installer = randomBytes(RELEASE_BYTES);
      const name = `Orvane-${version}.zip`;
      // Taken over the very bytes that are served, so a download matches the manifest.
      const sha512 = createHash('sha512').update(installer).digest('base64');

      files.set(name, installer);
      files.set('latest.yml', `version: ${version}\npath: ${name}\nsha512: ${sha512}\n`);
    },
  };
}
