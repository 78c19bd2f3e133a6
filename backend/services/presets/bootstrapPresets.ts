import { join } from 'node:path';
import { hasChangedSinceIndexed, type SyncOutcome } from '@backend/db/presetDb/diskSync';
import type { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { createLogger } from '@backend/utils/logger';
import { writeFileAtomic } from '@backend/utils/writeFileAtomic';
import type { StoredPreset } from '@shared/bridge/preset';
import { detectPresetVersion, migrateToV3 } from '@shared/presets/library/migration';
import { errorFields, errorName } from '@shared/utils/errorName';

export interface PresetMigrationStats {
  totalPresets: number;
  migrated: number;
  errors: number;
  sync: SyncOutcome;
}

const log = createLogger('PresetBootstrapper');

/** Reads only what the index has not seen, so an unchanged library costs no document. */
function findLegacyPresets(library: UnifiedPresetDatabase, ids: string[]): Map<string, StoredPreset> {
  const stamps = library.rows.getIndexStamps();
  const legacy = new Map<string, StoredPreset>();
  const causes: string[] = [];

  for (const id of ids) {
    try {
      const stamp = stamps.get(id);
      const isRowTrusted = stamp?.isDeleted || !library.wasSchemaUpgradedThisLaunch();
      if (isRowTrusted && !hasChangedSinceIndexed(library.files.pathOf(id), stamp)) continue;

      const document = library.files.read(id);
      if (detectPresetVersion(document) !== '3.0') legacy.set(id, document);
    } catch (error) {
      causes.push(errorName(error));
    }
  }

  // No names: a preset file may be called by the user's own words.
  if (causes.length > 0) {
    log.warn('Preset files could not be read and were skipped', {
      count: causes.length,
      causes: [...new Set(causes)],
    });
  }
  return legacy;
}

/** The migration drops what it does not know, so without a backup the file is left as it is. */
async function migratePreset(
  library: UnifiedPresetDatabase,
  id: string,
  document: StoredPreset,
): Promise<boolean> {
  const version = detectPresetVersion(document);
  const backupPath = join(library.userDataPath, 'presets_legacy', `${id}_${version}.json`);

  try {
    await writeFileAtomic(backupPath, JSON.stringify(document, null, 2));
    await library.files.write(id, migrateToV3(document, version));
    return true;
  } catch (error) {
    log.error('Failed to migrate preset', { version, ...errorFields(error) });
    return false;
  }
}

/** Readies the library at start-up: opens the index, rewrites old documents, and indexes the folder. */
export async function bootstrapPresets(library: UnifiedPresetDatabase): Promise<PresetMigrationStats> {
  await library.initialize();

  const ids = await library.files.listIds();
  const legacy = findLegacyPresets(library, ids);
  let migrated = 0;
  for (const [id, document] of legacy) {
    if (await migratePreset(library, id, document)) migrated += 1;
  }

  const sync = await library.syncFromFileSystemOnce(ids);
  const stats = { totalPresets: ids.length, migrated, errors: legacy.size - migrated, sync };
  log.info('Initialization complete', stats);
  return stats;
}
