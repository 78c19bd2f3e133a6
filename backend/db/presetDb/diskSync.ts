import { statSync } from 'node:fs';
import type { StoredPreset } from '@shared/bridge/preset';
import { errorFields } from '@shared/utils/errorName';
import { isRecord } from '@shared/utils/isRecord';
import type { PresetFiles } from './PresetFiles';
import type { IndexStamp, PresetRows } from './PresetRows';
import { log, warnPerPreset } from './presetLog';

export interface SyncOutcome {
  added: number;
  updated: number;
  removed: number;
  failed: number;
}

/**
 * Whether the index has yet to see this file. A trashed preset keeps its file, which must not revive it, whatever
 * its times say: copying the data folder renews them. Only a file that was lost, and is back, does.
 */
export function presetFileChangedSinceIndex(path: string, stamp: IndexStamp | undefined): boolean {
  if (!stamp) return true;

  return stamp.isDeleted ? stamp.isFileLost : Math.floor(statSync(path).mtimeMs) > stamp.modifiedAt;
}

/** An index that was lost would otherwise take the store's designs for the church's own. */
function storeOriginOf(id: string, { storeOrigin }: StoredPreset) {
  if (!isRecord(storeOrigin) || storeOrigin.storeId !== id) return {};
  return { storeId: id, storeVersion: Number(storeOrigin.storeVersion) || undefined };
}

/** Brings the index into line with the folder, reading only the new and changed documents. */
export function syncIndexWithFiles(
  rows: PresetRows,
  files: PresetFiles,
  fileIds: readonly string[],
): SyncOutcome {
  const outcome = { added: 0, updated: 0, removed: 0, failed: 0 };
  const stamps = rows.getIndexStamps();

  for (const id of fileIds) {
    const stamp = stamps.get(id);
    stamps.delete(id);

    try {
      if (!presetFileChangedSinceIndex(files.presetFilePath(id), stamp)) continue;
      const document = files.read(id);
      rows.upsertMetadata(id, document, storeOriginOf(id, document));
      outcome[stamp ? 'updated' : 'added'] += 1;
    } catch (error) {
      outcome.failed += 1;
      warnPerPreset(
        stamp ? 'Failed to re-index preset file' : 'Failed to index preset file',
        errorFields(error),
      );
    }
  }

  const missing = [...stamps].filter(([, stamp]) => !stamp.isDeleted).map(([id]) => id);
  rows.softDelete(missing);
  rows.markFilesLost([...stamps.keys()]);
  outcome.removed = missing.length;

  log.info(`Sync: +${outcome.added} ~${outcome.updated} -${outcome.removed}`);
  return outcome;
}
