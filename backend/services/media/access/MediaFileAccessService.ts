import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { resolveServableFile } from '@backend/protocols/servableMediaPath';
import { pathExists } from '@backend/utils/files/pathExists';
import { resolveUserDataPath, sanitizeRelativePathSync } from '@backend/utils/files/pathSecurity';
import { createLogger } from '@backend/utils/logger';
import { MEDIA_LIBRARY_DIRNAME, WEBP_DATA_URL_PREFIX } from '@shared/media/libraryLayout';
import { errorCode } from '@shared/utils/errorName';
import type { ShellDesktop } from '@shell/system';
import { FirstChunkCache } from './FirstChunkCache';

const DEFAULT_CHUNK_BYTES = 2 * 1024 ** 2;

/** The library folder as it is after a copy or a rename by hand: "media-library copy", "Media Library (old)". */
const LIBRARY_LIKE_FOLDER = /media[-_ ]?library/i;

const log = createLogger('MediaFileAccess');

/** Questions about single files, asked by a page with paths that are relative to the data folder and untrusted. */
export class MediaFileAccessService {
  readonly firstChunks = new FirstChunkCache();

  constructor(
    private readonly userDataPath: string,
    private readonly desktop: Pick<ShellDesktop, 'showItemInFolder'>,
  ) {}

  async reveal(relPath: string): Promise<void> {
    const path = await resolveUserDataPath(relPath, this.userDataPath).catch(() => null);
    if (!path) return log.warn('media:reveal - rejected path:', relPath);

    try {
      this.desktop.showItemInFolder(path);
    } catch {
      log.warn('media:reveal - could not show path:', relPath);
    }
  }

  async getThumbUrl(relPath: string): Promise<string | null> {
    const bytes = await this.withServableFile('media:getThumbUrl', relPath, (path) => readFile(path));

    return bytes && WEBP_DATA_URL_PREFIX + bytes.toString('base64');
  }

  getBlobData(relPath: string): Promise<Uint8Array<ArrayBuffer> | null> {
    return this.withServableFile(
      'media:getBlobData',
      relPath,
      async (path) => new Uint8Array(await readFile(path)),
    );
  }

  async preloadChunk(relPath: string, chunkSize = DEFAULT_CHUNK_BYTES): Promise<boolean> {
    const preloaded = await this.withServableFile('media:preloadChunk', relPath, (path) =>
      this.firstChunks.preload(path, chunkSize),
    );

    return preloaded !== null;
  }

  /** Fails when the answer cannot be known, so that such a file is never reported as missing. */
  async checkFileExists(relPath: string): Promise<boolean> {
    if (relPath === '') return false;

    try {
      await resolveUserDataPath(relPath, this.userDataPath);
      return true;
    } catch (error) {
      if (errorCode(error) === 'ENOENT') return false;
      throw error;
    }
  }

  /** Every master has the same file name, so the search is for the item's folder. Answers an absolute path. */
  async searchForFile(lastKnownRelPath: string): Promise<string | null> {
    let relPath: string;
    try {
      relPath = sanitizeRelativePathSync(lastKnownRelPath);
    } catch {
      log.error('[MediaHandler] searchForFile - rejected unsafe path:', lastKnownRelPath);
      return null;
    }

    for (const candidate of [relPath, ...(await this.placesAfterAMove(relPath))]) {
      const path = join(this.userDataPath, candidate);
      if (await pathExists(path)) return path;
    }
    return null;
  }

  private async placesAfterAMove(relPath: string): Promise<string[]> {
    const itemFile = /(?:^|\/)([^/.][^/]*\/original\.[^/]*)$/.exec(relPath)?.[1];
    if (!itemFile) return [];

    const siblings = (await readdir(this.userDataPath).catch(() => [])).filter((name) =>
      LIBRARY_LIKE_FOLDER.test(name),
    );
    return [MEDIA_LIBRARY_DIRNAME, ...siblings].map((folder) => `${folder}/${itemFile}`);
  }

  /** Contents are handed out only from the folders that the media scheme serves. */
  private async withServableFile<Value>(
    channel: string,
    relPath: string,
    read: (path: string) => Promise<Value>,
  ): Promise<Value | null> {
    try {
      return await read(await resolveServableFile(relPath, this.userDataPath));
    } catch {
      log.warn(`${channel} - rejected:`, relPath);
      return null;
    }
  }
}
