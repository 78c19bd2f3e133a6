/*
 * Saves, loads, lists and deletes presets, whose documents live in files and whose searchable
 * details live in index rows. Operations that write documents or delete presets run through the
 * library's `inTurn`, so they do not interleave; reads go straight to files and rows. Saving
 * writes file, row and picture in that order, and saves and deletions by id then notify the sync
 * side.
 */
import { randomUUID } from 'node:crypto';
import type { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { createLogger } from '@backend/utils/logger';
import type { SavedPreset, StoredPreset } from '@shared/bridge/preset';
import { PRESET_SCHEMA_ID } from '@shared/presets/document';
import type { BulkResult, CatalogEntry } from '@shared/presets/library/presetMetadata';
import { asSaved } from '@shared/sync/cloudVersion';
import { isPresetThumbnailStale } from '@shared/thumbnails/staleness';
import { notifyLibraryItemChanged, notifyLibraryItemDeleted } from '../sync/libraryChanges';
import { generateWithVersion } from '../thumbnails/stagePicture';
import { readThumbnailUpdatedAt } from '../thumbnails/thumbnailFiles';

interface SaveRequest {
  preset: StoredPreset & { id?: string };
  /** A picture of the editor's stage, from which the thumbnail is made. */
  stageDataUrl?: string;
  existingId?: string;
}

const log = createLogger('CorePresetHandlers');

/** What the operator does with presets: each operation keeps file, index, picture and sync in step. */
export class PresetService {
  constructor(private readonly library: UnifiedPresetDatabase) {}

  save(request: SaveRequest): Promise<SavedPreset> {
    // `write` waits several times between file and row, so two overlapping saves of one id could
    // otherwise leave the file of one with the row of the other.
    return this.library.inTurn(() => this.write(request));
  }

  /** Counts as a use of the preset. */
  load(id: string): StoredPreset | null {
    const preset = this.library.files.loadPresetFile(id);
    // A missing preset gives null and is not counted.
    if (preset) this.library.rows.trackUsage(id);
    return preset;
  }

  list(): CatalogEntry[] {
    return this.library.rows
      .search()
      .map((row) => ({ ...row, thumbnailUpdatedAt: this.pictureTimeOf(row.id) }));
  }

  async delete(id: string): Promise<void> {
    await this.library.inTurn(() => this.library.permanentDelete(id));
    // Sent only after the deletion has succeeded; if it throws, sync hears nothing.
    notifyLibraryItemDeleted('preset', id);
  }

  async deleteMany(ids: string[]): Promise<BulkResult> {
    const { deletedIds, ...counts } = await this.library.inTurn(() => this.library.permanentDeleteMany(ids));
    // Notices go out for the ids actually deleted, which may be fewer than were asked for; the
    // caller receives only the counts.
    for (const id of deletedIds) notifyLibraryItemDeleted('preset', id);
    return counts;
  }

  purgeAll(): Promise<{ deletedCount: number }> {
    return this.library.inTurn(() => this.library.purgeAllPresets());
  }

  /**
   * With no picture one is needed, but it can be made only if the document has at least one node.
   * With a picture, the index row decides whether it is stale, and a picture without a row is not
   * reported as stale.
   */
  checkThumbnail(id: string): { needsRegen: boolean; canRegenerate: boolean } {
    const thumbnailUpdatedAt = this.pictureTimeOf(id);
    if (thumbnailUpdatedAt === null) {
      const nodes = this.library.files.loadPresetFile(id)?.nodes;
      return { needsRegen: true, canRegenerate: Array.isArray(nodes) && nodes.length > 0 };
    }

    const row = this.library.rows.getMetadata(id);
    return {
      needsRegen: row !== null && isPresetThumbnailStale({ ...row, thumbnailUpdatedAt }),
      canRegenerate: true,
    };
  }

  private pictureTimeOf(id: string): number | null {
    return readThumbnailUpdatedAt(this.library.files.thumbnailsDir, id);
  }

  private async write({ preset, stageDataUrl, existingId }: SaveRequest): Promise<SavedPreset> {
    const { files, rows } = this.library;
    // `||` also passes over empty strings. `existingId` comes first, so a document carrying
    // another id is still saved under the one being edited.
    const id = existingId || preset.id || randomUUID();
    const existing = rows.getMetadata(id);
    if (existing?.storeId) {
      log.warn(`Blocked edit of read-only store preset: ${id} (store_id=${existing.storeId})`);
      throw new Error('This preset is from the store and is read-only.');
    }

    // The document's own date wins, then the row's, then the present, so saving again without a
    // date does not make an old preset look new.
    const createdAt = preset.createdAt ?? new Date(existing?.createdAt ?? Date.now()).toISOString();
    // The file is read only when a row exists, and before it is overwritten below; `asSaved` needs
    // the earlier version to settle fields such as `sharedId`.
    const stored = existing && files.loadPresetFile(id);
    const document = asSaved(stored, { ...preset, $schema: PRESET_SCHEMA_ID, createdAt });
    const filePath = await files.writePresetFile(id, document);

    try {
      // The file is written first, so a failure here leaves a file without a matching row, which
      // the catch has to deal with.
      rows.upsertMetadata(id, document);
    } catch (error) {
      log.error(`DB write failed, ${existing ? 'keeping the saved file' : 'rolling back file'}:`, error);

      // An existing preset's file already holds the edit, and is all there is of that preset.
      if (!existing) await files.deletePresetFile(id).catch(() => {});
      throw error;
    }

    // After the row, or the picture would look older than the save it shows.
    const thumbnailPath = stageDataUrl ? await generateWithVersion(files, id, stageDataUrl) : undefined;
    // No path means no usable picture; the save still succeeds and the row's thumbnail path is
    // left alone.
    if (thumbnailPath) rows.setThumbnailPath(id, thumbnailPath);

    notifyLibraryItemChanged('preset', id);
    return { id, filePath, thumbnailPath };
  }
}
