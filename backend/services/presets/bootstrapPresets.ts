import { join } from 'node:path';
import { presetFileChangedSinceIndex, type SyncOutcome } from '@backend/db/presetDb/diskSync';
import { LEGACY_PRESETS_DIRNAME } from '@backend/db/presetDb/PresetFiles';
import type { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { writeFileAtomic } from '@backend/utils/files/writeFileAtomic';
import { createLogger } from '@backend/utils/logger';
import type { StoredPreset } from '@shared/bridge/preset';
import { detectPresetVersion, migrateToV3, type PresetVersion } from '@shared/presets/library/migration';
import { errorFields, errorName } from '@shared/utils/errorName';

export interface PresetMigrationStats {
  totalPresets: number;
  migratedFromV1: number;
  migratedFromV2: number;
  /** Files that were unchanged or unreadable count here too. */
  alreadyV3: number;
  errors: number;
  sync: SyncOutcome;
}

const log = createLogger('PresetBootstrapper');

/** Reads only what the index has not seen, so an unchanged library costs no document. */
function scanForLegacyPresets(library: UnifiedPresetDatabase, ids: string[]): Map<string, StoredPreset> {
  const stamps = library.rows.getIndexStamps();
  const legacy = new Map<string, StoredPreset>();
  const causes: string[] = [];

  for (const id of ids) {
    try {
      const stamp = stamps.get(id);
      const isRowTrusted = stamp?.isDeleted || !library.wasSchemaUpgradedThisLaunch();
      if (isRowTrusted && !presetFileChangedSinceIndex(library.files.presetFilePath(id), stamp)) continue;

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

/**
 * Answers the version that the preset came from, or null when it failed. The migration drops what it does not
 * know, so without a backup the file is left as it is.
 */
async function migratePreset(
  library: UnifiedPresetDatabase,
  id: string,
  document: StoredPreset,
): Promise<PresetVersion | null> {
  const version = detectPresetVersion(document);
  const backupPath = join(library.userDataPath, LEGACY_PRESETS_DIRNAME, `${id}_${version}.json`);

  try {
    await writeFileAtomic(backupPath, JSON.stringify(document, null, 2));
  } catch (error) {
    log.warn(`Failed to backup preset ${id}:`, errorFields(error));
    return null;
  }

  try {
    await library.files.writePresetFile(id, migrateToV3(document, version));
    log.info(`Migrated preset ${id} from ${version} to V3`);
    return version;
  } catch (error) {
    log.error(`Failed to migrate preset ${id}:`, errorFields(error));
    return null;
  }
}

/** Readies the library at start-up: opens the index, rewrites old documents, and indexes the folder. */
export async function bootstrapPresets(library: UnifiedPresetDatabase): Promise<PresetMigrationStats> {
  await library.initialize();

  const ids = await library.files.listIds();
  const legacy = scanForLegacyPresets(library, ids);
  const outcomes: (PresetVersion | null)[] = [];
  for (const [id, document] of legacy) outcomes.push(await migratePreset(library, id, document));

  const count = (wanted: PresetVersion | null) => outcomes.filter((outcome) => outcome === wanted).length;
  const stats = {
    totalPresets: ids.length,
    migratedFromV1: count('1.0'),
    migratedFromV2: count('2.0'),
    alreadyV3: ids.length - legacy.size,
    errors: count(null),
    sync: await library.syncFromFileSystemOnce(ids),
  };
  log.info('Initialization complete', stats);
  return stats;
}
