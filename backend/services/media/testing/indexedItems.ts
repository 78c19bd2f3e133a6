import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  freshNormalizeBlock,
  type ManifestVideo,
  type MediaItemManifest,
  type NormalizeState,
  type VideoInfo,
} from '@shared/media/manifest';
import { videoInfo } from '@shared/media/testing/videoInfo';
import { indexNewItem } from '../item/indexNewItem';
import { testLibrary } from './testLibrary';

/** The first bytes of an MP4 and of a WebM, which is all that the main process looks at. */
export const MP4_BYTES = Buffer.from('\0\0\0\x18ftypisom and then the frames', 'latin1');
export const WEBM_BYTES = Buffer.from('\x1a\x45\xdf\xa3 and then the frames', 'latin1');

export function videoBlock(state: NormalizeState, facts?: Partial<VideoInfo>): ManifestVideo {
  return { ...videoInfo(facts), normalize: freshNormalizeBlock(state) };
}

/** A test library whose items are also in the index, in the order in which they were added. */
export function indexedLibrary() {
  const library = testLibrary();
  let addedAt = 0;

  return {
    ...library,
    filesOf: (id: string) => readdirSync(join(library.root, id)).sort(),
    read: (id: string, file: string) => readFileSync(join(library.root, id, file)),

    addVideo(id: string, masterFile: string, fields: Partial<MediaItemManifest>) {
      library.putItem(id, masterFile, fields);
      addedAt += 1;
      return indexNewItem(library, id, addedAt);
    },
  };
}
