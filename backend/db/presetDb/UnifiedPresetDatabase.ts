import { existsSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { getAppPaths } from '@backend/utils/appPaths';
import type { StoredPreset } from '@shared/bridge/preset';
import type { BulkResult, PresetMetadata } from '@shared/presets/library/presetMetadata';
import { errorFields } from '@shared/utils/errorName';
import pLimit from 'p-limit';
import { type Connection, openWalConnection } from '../sqliteSafety/connection';
import { sqliteFilesFor } from '../sqliteSafety/sqliteFiles';
import { openWithStartupBackup } from '../sqliteSafety/startupBackup';
import { presetFileChangedSinceIndex, type SyncOutcome, syncIndexWithFiles } from './diskSync';
import { PresetFiles } from './PresetFiles';
import { PresetGroups } from './PresetGroups';
import { PresetPacks } from './PresetPacks';
import { PresetRows } from './PresetRows';
import { log, warnPerPreset } from './presetLog';
import { migrateSchema } from './schema';

interface OpenIndex {
  db: Connection;
  rows: PresetRows;
  groups: PresetGroups;
  packs: PresetPacks;
  wasSchemaUpgraded: boolean;
}

/** The preset library: the document files and their index. The index's parts throw until it is open. */
export class UnifiedPresetDatabase {
  private static instance: UnifiedPresetDatabase | undefined;

  readonly files: PresetFiles;
  /** Saves and deletes take turns, so that a file and its row always come from the same one. */
  readonly inTurn = pLimit(1);
  private index: OpenIndex | undefined;
  private launchSync: Promise<SyncOutcome> | undefined;

  constructor(readonly userDataPath: string) {
    this.files = new PresetFiles(join(userDataPath, 'presets'));
  }

  static getInstance(): UnifiedPresetDatabase {
    UnifiedPresetDatabase.instance ??= new UnifiedPresetDatabase(getAppPaths().userData);
    return UnifiedPresetDatabase.instance;
  }

  get rows(): PresetRows {
    return this.requireIndex().rows;
  }

  get groups(): PresetGroups {
    return this.requireIndex().groups;
  }

  get packs(): PresetPacks {
    return this.requireIndex().packs;
  }

  /** After an upgrade the index may not match the files, so its times are not to be trusted. */
  wasSchemaUpgradedThisLaunch(): boolean {
    return this.index?.wasSchemaUpgraded ?? false;
  }

  /** Opens the index and purges the expired trash. Does nothing when it is open. */
  async initialize(): Promise<void> {
    if (this.index) return;

    this.index = this.open();
    await this.purgeOldTrash();
  }

  close(): void {
    this.index?.db.close();
    this.index = undefined;
    this.launchSync = undefined;
  }

  /** The launch's one pass over the folder. A pass that failed, wholly or for some file, is not remembered. */
  async syncFromFileSystemOnce(knownIds?: readonly string[]): Promise<SyncOutcome> {
    this.launchSync ??= this.syncFromFileSystem(knownIds);
    const pass = this.launchSync;

    const outcome = await pass.catch(() => undefined);
    if (outcome?.failed !== 0 && this.launchSync === pass) this.launchSync = undefined;
    return pass;
  }

  /** Fails, and keeps the row, when the file cannot be removed: it would come back at the next launch. */
  async permanentDelete(id: string): Promise<void> {
    const { rows, files } = this;

    await files.deletePresetFile(id);
    await files.deleteThumbnails([id]);
    rows.remove([id]);
  }

  async permanentDeleteMany(ids: readonly string[]): Promise<BulkResult & { deletedIds: string[] }> {
    const { rows, files } = this;
    const outcomes = await Promise.allSettled(ids.map((id) => files.deletePresetFile(id)));
    const deletedIds = ids.filter((_, index) => outcomes[index]?.status === 'fulfilled');

    for (const outcome of outcomes) {
      if (outcome.status === 'rejected')
        warnPerPreset('Failed to delete preset file', errorFields(outcome.reason));
    }
    if (deletedIds.length > 0) await files.deleteThumbnails(deletedIds);
    rows.remove(deletedIds);

    return { deletedIds, successCount: deletedIds.length, errorCount: ids.length - deletedIds.length };
  }

  /** Deletes every preset, group and picture. The packs stay. */
  async purgeAllPresets(): Promise<{ deletedCount: number }> {
    const { successCount, errorCount } = await this.permanentDeleteMany([
      ...this.rows.getIndexStamps().keys(),
    ]);
    if (errorCount > 0) throw new Error('Some presets could not be deleted');

    this.groups.deleteAll();
    await this.files.deleteThumbnails();
    return { deletedCount: successCount };
  }

  /** The documents of the active presets, less any that cannot be read. */
  getAllUserPresetDocuments(): StoredPreset[] {
    return this.readDocuments(this.rows.search());
  }

  /** The trash included. Nothing may be cleaned up on the strength of a list that is not `complete`. */
  getEveryPresetDocument(): { documents: StoredPreset[]; complete: boolean } {
    const presets = [...this.rows.search(), ...this.rows.search({ isDeleted: true })];
    const documents = this.readDocuments(presets);
    return { documents, complete: documents.length === presets.length };
  }

  /** A file that was put back since its row went to the trash is left for the sync to revive. */
  private async purgeOldTrash(): Promise<void> {
    const stamps = this.rows.getIndexStamps();
    const wasPutBack = (id: string) => {
      const path = this.files.presetFilePath(id);
      return existsSync(path) && presetFileChangedSinceIndex(path, stamps.get(id));
    };

    await this.permanentDeleteMany(this.rows.expiredTrashIds().filter((id) => !wasPutBack(id)));
  }

  private readDocuments(presets: PresetMetadata[]): StoredPreset[] {
    return presets.map(({ id }) => this.files.loadPresetFile(id)).filter((document) => document !== null);
  }

  private async syncFromFileSystem(knownIds?: readonly string[]): Promise<SyncOutcome> {
    const ids = knownIds ?? (await this.files.listIds());
    return this.requireIndex().db.transaction(syncIndexWithFiles)(this.rows, this.files, ids);
  }

  private open(): OpenIndex {
    mkdirSync(this.files.thumbnailsDir, { recursive: true });
    const { db } = openWithStartupBackup(
      sqliteFilesFor(join(this.userDataPath, 'kesrin.db')),
      (path) => openWalConnection(path, ['foreign_keys = ON']),
      { database: 'presets', userTables: ['presets', 'preset_groups', 'preset_packs'] },
    );

    try {
      const wasSchemaUpgraded = migrateSchema(db, this.files);
      return {
        db,
        wasSchemaUpgraded,
        rows: new PresetRows(db, this.files),
        groups: new PresetGroups(db),
        packs: new PresetPacks(db),
      };
    } catch (error) {
      log.error('Initialization failed:', error);
      db.close();
      throw error;
    }
  }

  private requireIndex(): OpenIndex {
    if (!this.index) throw new Error('Database not connected');
    return this.index;
  }
}
