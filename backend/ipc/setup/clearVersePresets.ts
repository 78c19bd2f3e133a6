import { existsSync } from 'node:fs';
import { mkdir, readdir, readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { errorFields } from '@shared/utils/errorName';
import { isRecord } from '@shared/utils/isRecord';
import { LEGACY_PRESETS_DIRNAME } from '../../db/presetDb/PresetFiles';
import { renameWithRetry } from '../../utils/files/renameWithRetry';
import { logger } from '../../utils/logger';
import { runMigrationOnce } from '../../utils/runMigrationOnce';

const VERSE_PRESET_CLEANUP_NAME = 'verse-copyright-v1';

/**
 * Sets aside, once, the verse presets of older versions that have no place for a translation's copyright line.
 * It runs before the preset index is read from the disk, so the index never lists them. They are kept,
 * because it also meets a church's own designs: those copied to a new computer before the first launch there.
 */
export async function clearVersePresets(userDataPath: string): Promise<void> {
  const folder = join(userDataPath, 'presets');
  const keptFolder = join(userDataPath, LEGACY_PRESETS_DIRNAME);

  await runMigrationOnce(userDataPath, VERSE_PRESET_CLEANUP_NAME, async () => {
    const names = existsSync(folder) ? await readdir(folder) : [];

    for (const name of names) {
      if (name.endsWith('.json')) await setAsideIfOutdated(join(folder, name), keptFolder);
    }
    return true;
  });
}

async function setAsideIfOutdated(path: string, keptFolder: string): Promise<void> {
  try {
    const preset: unknown = JSON.parse(await readFile(path, 'utf8'));
    if (!isVersePreset(preset) || holdsCopyrightNode(preset)) return;

    await mkdir(keptFolder, { recursive: true });
    await renameWithRetry(path, join(keptFolder, basename(path)));
  } catch (error) {
    logger.error('[clearVersePresets] Failed to process preset file', errorFields(error));
  }
}

function isVersePreset(preset: unknown): boolean {
  return isRecord(preset) && Array.isArray(preset.contentTypes) && preset.contentTypes.includes('verse');
}

/** Looks everywhere: old documents keep their nodes, and name their roles, in several ways. */
function holdsCopyrightNode(value: unknown): boolean {
  if (typeof value === 'object' && value !== null) return Object.values(value).some(holdsCopyrightNode);
  return value === 'verse-copyright';
}
