import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { openWalConnection } from '@backend/db/sqliteSafety/connection';
import { tempFolder } from '@backend/testing/tempFolder';
import { writeFiles } from '@backend/testing/writeFiles';
import type { MediaItemManifest } from '@shared/media/manifest';
import { onTestFinished } from 'vitest';
import { MediaIndex } from '../mediaIndex/MediaIndex';

/** An empty library with a real index, in a data folder that lasts for one test. */
export function testLibrary() {
  const userData = tempFolder();
  const root = join(userData, 'media-library');
  mkdirSync(root);

  const index = new MediaIndex(openWalConnection(join(userData, 'library.db')));
  onTestFinished(() => index.close());

  return {
    userData,
    root,
    index,

    /** A file outside the library, as the operator would choose it. */
    sourceFile(name: string, content: string | Uint8Array): string {
      writeFiles(userData, { [`chosen/${name}`]: content });
      return join(userData, 'chosen', name);
    },

    /** Puts an item folder with a made-up master and thumbnail in place. `folder` may lie in a trash folder. */
    putItem(folder: string, masterFile = 'original.jpg', fields: Partial<MediaItemManifest> = {}): void {
      const master = { file: masterFile, bytes: 6, sha256: null };
      const manifest = { schemaVersion: 1, name: folder, parts: { master }, ...fields };

      writeFiles(join(root, folder), {
        [masterFile]: 'master',
        'item.json': JSON.stringify(manifest),
        'thumb4.webp': 'x'.repeat(100),
      });
    },
  };
}
