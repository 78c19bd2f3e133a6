/*
 * Gives library sync its view of people's presets, each kept as a metadata row and a document
 * file. Reads ask the row first and load the file after. A pulled body is merged over the facts
 * that belong to this computer, hashed, and written with that hash as its cloudVersion. Writes,
 * copies, removals and restores go through library.inTurn, so each one's look at a preset and its
 * change form one step.
 */
import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import type { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { createLogger } from '@backend/utils/logger';
import type { StoredPreset } from '@shared/bridge/preset';
import { isPresetFileId, PRESET_SCHEMA_ID } from '@shared/presets/document';
import type { PresetMetadata } from '@shared/presets/library/presetMetadata';
import { noteSharedId } from '@shared/sync/sharedId';
import { parseJsonRecord } from '@shared/utils/parseJsonRecord';
import { canonicalizeLibraryItem } from '../body/canonicalizeLibraryItem';
import { SYNCED_PRESET_KEYS } from '../body/canonicalPreset';
import type { LibraryStore, LocalItem } from './LibraryStoreAccess';

const log = createLogger('LibraryStoreAccess');

/** Made again from the nodes when absent, so an old one must not outlive a pulled design. */
const DERIVED_KEYS = ['theme', 'roleStyles'];

/**
 * The presets that people made. Those of the store have their own way of updating; stage designs are the same on every
 * computer and put right at each start, which deletes any other.
 */
const takesPart = ({ storeId, category }: Pick<PresetMetadata, 'storeId' | 'category'>) =>
  !storeId && category !== 'confidence';

export function presetStore(
  library: UnifiedPresetDatabase,
  invalidateContentVariants: (presetId: string) => Promise<unknown>,
): LibraryStore {
  const { rows, files } = library;

  // No row, a trashed row and a store or stage preset all count as not live, so sync sees each of
  // them as gone.
  const isLive = (localId: string) => {
    const row = rows.getMetadata(localId);
    return row !== null && !row.isDeleted && takesPart(row);
  };
  const read = (localId: string) => toLocalItem(localId, files.loadPresetFile(localId));

  // File first, row second: should the file write throw, the row does not change. Callers must
  // already hold the turn.
  const write = async (localId: string, document: StoredPreset) => {
    await files.writePresetFile(localId, document);
    rows.upsertMetadata(localId, document);
  };

  return {
    listLocalIds: () =>
      rows
        .search()
        .filter(takesPart)
        .map(({ id }) => id),
    // The operator deletes a preset for good. One in the trash has lost its file, or was deleted elsewhere.
    whereIs: (localId) => (isLive(localId) ? 'live' : 'gone'),
    readLocal: (localId) => (isLive(localId) ? read(localId) : null),
    readInAnyState: (localId) => (rows.getMetadata(localId) ? read(localId) : null),

    newLocalId(body) {
      const id = parseJsonRecord(body)?.id;
      // A row in the trash or a file without a row also blocks the id, since a write under it
      // would replace that preset.
      return isPresetFileId(id) && !rows.getMetadata(id) && !existsSync(files.presetFilePath(id))
        ? id
        : randomUUID();
    },

    async writeLocal(localId, body, title, isCurrent) {
      const pulled = parseJsonRecord<StoredPreset>(body);
      // Only the category can be judged here. A body without one becomes the string 'undefined',
      // which passes.
      if (!pulled || !takesPart({ category: String(pulled.category) })) return { status: 'refused' };

      const result = await library.inTurn(async () => {
        // Asked inside the turn, because a save that was ahead in the queue may have changed the
        // item meanwhile.
        if (!isCurrent()) return { status: 'outdated' } as const;
        const row = rows.getMetadata(localId);
        if (row && !takesPart(row)) {
          log.warn('Refused to overwrite a store preset from cloud sync');
          return { status: 'refused' } as const;
        }

        // Later spreads win: what this computer knows, then the pulled design, then the local id
        // and the given title.
        const document = {
          ...ownFacts(row && files.loadPresetFile(localId)),
          ...pulled,
          id: localId,
          ...noteSharedId(localId, pulled.id),
          $schema: pulled.$schema ?? PRESET_SCHEMA_ID,
          name: title,
        };
        const { contentHash } = canonicalizeLibraryItem('preset', document);
        await write(localId, { ...document, cloudVersion: contentHash });
        return { status: 'written', contentHash } as const;
      });

      if (result.status === 'written') await invalidateContentVariants(localId);
      return result;
    },

    copyLocal: (localId, copyId, title) =>
      library.inTurn(async () => {
        const original = isLive(localId) ? files.loadPresetFile(localId) : null;
        if (!original) return false;

        // These tie the original to its pack and its cloud item, and the copy is an item of its
        // own.
        const { packMembership: _pack, cloudVersion: _version, sharedId: _sharedId, ...document } = original;
        await write(copyId, { ...document, id: copyId, name: title });
        return true;
      }),

    removeLocal: (localId) => library.inTurn(async () => rows.softDelete([localId])),
    // A refused delete does not come this way: whereIs never answers 'deleted' for presets, so
    // undoRefusedDeletes leaves them to the pull.
    restoreLocal: (localId) => library.inTurn(async () => rows.restore([localId])),
  };
}

/** What a document says beyond the design that travels, such as its place in a pack. */
function ownFacts(existing: StoredPreset | null): StoredPreset {
  // An old theme is dropped even when the pulled body has none; with no existing document the
  // result is empty.
  const synced = new Set([...SYNCED_PRESET_KEYS, ...DERIVED_KEYS]);
  return Object.fromEntries(Object.entries(existing ?? {}).filter(([key]) => !synced.has(key)));
}

function toLocalItem(id: string, document: StoredPreset | null): LocalItem | null {
  return (
    document && { title: typeof document.name === 'string' ? document.name : '', data: { ...document, id } }
  );
}
