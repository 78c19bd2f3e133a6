import { readFileSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { removeWithRetry } from '@backend/utils/files/renameWithRetry';
import { writeFileAtomic } from '@backend/utils/files/writeFileAtomic';
import type { StoredPreset } from '@shared/bridge/preset';
import { isPresetFileId, PRESET_SCHEMA_ID } from '@shared/presets/document';
import { errorFields } from '@shared/utils/errorName';
import { isRecord } from '@shared/utils/isRecord';
import { warnPerPreset } from './presetLog';

const EXTENSION = '.json';

/** In the data folder: the documents as they were before a migration rewrote or retired them. */
export const LEGACY_PRESETS_DIRNAME = 'presets_legacy';

/** The preset documents, one file each. They are the truth; the index only follows them. */
export class PresetFiles {
  readonly thumbnailsDir: string;

  constructor(readonly dir: string) {
    this.thumbnailsDir = join(dir, 'thumbnails');
  }

  /** The one place where an id becomes a path, so that no id can name a file outside the folder. */
  presetFilePath(id: string): string {
    if (!isPresetFileId(id)) throw new Error('Invalid preset id');
    return join(this.dir, id + EXTENSION);
  }

  async listIds(): Promise<string[]> {
    const names = await readdir(this.dir);
    return names.filter((name) => name.endsWith(EXTENSION)).map((name) => basename(name, EXTENSION));
  }

  /** Throws when the file is missing or holds no document. */
  read(id: string): StoredPreset {
    const document: unknown = JSON.parse(readFileSync(this.presetFilePath(id), 'utf8'));
    if (!isRecord(document)) throw new TypeError('The file holds no preset');
    return document;
  }

  loadPresetFile(id: string): StoredPreset | null {
    if (!isPresetFileId(id)) {
      // The id is not logged: it may be a path.
      warnPerPreset('Refused to load a preset file: invalid preset id');
      return null;
    }

    try {
      return this.read(id);
    } catch (error) {
      warnPerPreset('Failed to load preset file', { id, ...errorFields(error) });
      return null;
    }
  }

  /** Answers the file's path. */
  async writePresetFile(id: string, preset: StoredPreset): Promise<string> {
    const path = this.presetFilePath(id);
    const stamped = {
      ...preset,
      $schema: preset.$schema ?? PRESET_SCHEMA_ID,
      id,
      modifiedAt: new Date().toISOString(),
    };

    await writeFileAtomic(path, JSON.stringify(stamped, null, 2));
    return path;
  }

  /** A file that is already gone is no failure. */
  async deletePresetFile(id: string): Promise<void> {
    await removeWithRetry(this.presetFilePath(id));
  }

  /** Removes the pictures of the given presets, or of all. One left behind harms nothing. */
  async deleteThumbnails(ids?: readonly string[]): Promise<void> {
    const names = await readdir(this.thumbnailsDir).catch(() => []);
    const doomed = names.filter((name) => !ids || ids.includes(name.split('.')[0] ?? name));
    await Promise.allSettled(doomed.map((name) => removeWithRetry(join(this.thumbnailsDir, name))));
  }
}
