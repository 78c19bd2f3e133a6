/*
 * Stores a downloaded design in a fixed order: its file, then its row, then its picture. File and
 * row stand or fall together: when the row cannot be written, the earlier file is written back, or
 * the new one is deleted if there was none. The picture comes last and cannot change the answer,
 * since by then the design is already kept. Errors on the way end in the log and in the boolean
 * answer.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import type { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { getThumbnailPathFor } from '@backend/services/thumbnails/thumbnailFiles';
import { pathExists } from '@backend/utils/files/pathExists';
import type { StoreContentType, StoreDownloadRecord } from '@cloud/store';
import type { StoredPreset } from '@shared/bridge/preset';
import type { PresetCategory } from '@shared/presets/document';
import { errorFields } from '@shared/utils/errorName';
import { log, warnOfStore } from './storeLog';

/**
 * The record type demands an entry for every content type of the store, so a new one does not
 * compile until it is mapped here.
 */
const CATEGORIES: Record<StoreContentType, PresetCategory> = {
  verse: 'scripture',
  song: 'song',
  slide: 'slide',
};

interface StoreCommit {
  record: StoreDownloadRecord;
  /** With its media in this computer's library. */
  preset: StoredPreset;
  /** Of the design's bytes as they were downloaded. */
  contentHash: string;
  thumbnail: Uint8Array | null;
}

/**
 * Writes a design's file, row and picture, in the caller's turn. Answers false when it could not be kept, which leaves
 * all as it was.
 */
export async function commitStorePreset(
  library: UnifiedPresetDatabase,
  commit: StoreCommit,
): Promise<boolean> {
  const { id: storeId, name, description, version, contentType } = commit.record;
  const { files, rows } = library;
  const warn = (message: string, error?: unknown) =>
    warnOfStore(message, storeId, { storeId, ...(error !== undefined && errorFields(error)) });

  try {
    // By the file: a design in the trash still has one.
    const previous = (await pathExists(files.presetFilePath(storeId))) ? files.loadPresetFile(storeId) : null;
    // Either mark is enough to allow the overwrite: the origin in the file still counts when the
    // row is lost, and the row counts when the file names no origin.
    if (previous && !previous.storeOrigin && !rows.getMetadata(storeId)?.storeId) {
      warn("A store preset has the id of one of the church's own");
      return false;
    }

    const installedAt = new Date().toISOString();
    // The order of the spreads matters: the record's name, description and category replace those
    // inside the preset. A reinstall keeps the first `createdAt` but gets a new `installedAt`.
    const document = {
      ...commit.preset,
      ...{ name, description, category: CATEGORIES[contentType] },
      createdAt: previous?.createdAt ?? installedAt,
      storeOrigin: { storeId, storeVersion: version, installedAt },
    };
    await files.writePresetFile(storeId, document);

    // Has its own catch because the new file is already on disk here and must be undone; a failure
    // before this point has no finished write to take back.
    try {
      rows.upsertMetadata(storeId, document, {
        storeId,
        storeVersion: version,
        storeContentHash: commit.contentHash,
      });
    } catch (error) {
      warn('Store preset row write failed', error);
      await putBack(library, storeId, previous);
      return false;
    }
  } catch (error) {
    warn('Store preset file write failed', error);
    return false;
  }

  if (commit.thumbnail) {
    await saveThumbnail(library, storeId, commit.thumbnail).catch((error: unknown) =>
      warn('Store thumbnail could not be saved', error),
    );
  }
  return true;
}

/**
 * Swallows its own failure after logging it, so the caller still answers false instead of
 * throwing.
 */
async function putBack(
  { files }: UnifiedPresetDatabase,
  storeId: string,
  previous: StoredPreset | null,
): Promise<void> {
  try {
    if (previous) await files.writePresetFile(storeId, previous);
    else await files.deletePresetFile(storeId);
  } catch (error) {
    log.error('Store preset file could not be put back after a failed row write', {
      storeId,
      ...errorFields(error),
    });
  }
}

async function saveThumbnail(
  { files, rows }: UnifiedPresetDatabase,
  storeId: string,
  picture: Uint8Array,
): Promise<void> {
  const path = getThumbnailPathFor(files.thumbnailsDir, storeId, 'png');

  // Those of the last version, one of which could be found before this one.
  await files.deleteThumbnails([storeId]);
  await mkdir(files.thumbnailsDir, { recursive: true });
  await writeFile(path, picture);
  // Set last, so that the row does not name a picture that failed to be written.
  rows.setThumbnailPath(storeId, path);
}
