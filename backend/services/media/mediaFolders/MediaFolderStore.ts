/*
 * Stores media folders, and which folder each medium sits in, in two SQLite tables. An edit reads
 * the whole state, lets the shared folder operations compute the next one, and writes only the
 * rows that differ in a single transaction. All of it is synchronous, so no other call slips in
 * between the read and the write. Change listeners hear of each write that altered something,
 * while local-edit listeners are told only when the change came from an edit, not from a replaced
 * state.
 */
import { randomUUID } from 'node:crypto';
import type { Connection } from '@backend/db/sqliteSafety/connection';
import { applyFolderOps } from '@shared/mediaFolders/applyOps';
import { foldersById } from '@shared/mediaFolders/folderTree';
import {
  type DeleteFolderResult,
  folderNameProblem,
  type LocalFolderState,
  MEDIA_FOLDER_ERROR,
  MEDIA_FOLDER_LIMITS,
  type MediaFolder,
  type MediaFolderOp,
  type MediaKey,
} from '@shared/mediaFolders/types';
import { ChangeListeners } from '@shared/utils/ChangeListeners';

// Row-id order is creation order, so a change updates its row and never replaces it.
function prepareStatements(db: Connection) {
  // `raw()` yields each placement as a [key, folder id] pair, ready for the `Map` constructor.
  // When a folder row already exists, `created_at` keeps its first value.
  return {
    folders: db.prepare<[], MediaFolder>(
      'SELECT id AS folderId, name, parent_id AS parentId FROM media_folders ORDER BY rowid',
    ),
    placements: db
      .prepare<[], [MediaKey, string]>(
        'SELECT media_key, folder_id FROM media_folder_placements ORDER BY rowid',
      )
      .raw(),
    writeFolder: db.prepare(`
      INSERT INTO media_folders (id, name, parent_id, created_at, updated_at)
      VALUES (@folderId, @name, @parentId, @now, @now)
      ON CONFLICT (id) DO UPDATE SET name = @name, parent_id = @parentId, updated_at = @now`),
    deleteFolder: db.prepare('DELETE FROM media_folders WHERE id = ?'),
    writePlacement: db.prepare(`
      INSERT INTO media_folder_placements (media_key, folder_id) VALUES (?, ?)
      ON CONFLICT (media_key) DO UPDATE SET folder_id = excluded.folder_id`),
    deletePlacement: db.prepare('DELETE FROM media_folder_placements WHERE media_key = ?'),
  };
}

/**
 * Rows are matched by id or key and their position is ignored, so a mere reordering counts as no
 * difference. A medium moved from folder A to folder B gives one changed placement and no gone
 * key.
 */
function diffRows(previous: LocalFolderState, next: LocalFolderState) {
  const before = foldersById(previous.folders);
  const after = foldersById(next.folders);

  return {
    goneFolderIds: [...before.keys()].filter((folderId) => !after.has(folderId)),
    changedFolders: next.folders.filter(({ folderId, name, parentId }) => {
      // For a new folder `stored` is undefined, so the name comparison is already true and
      // `stored.parentId` is never reached.
      const stored = before.get(folderId);
      return stored?.name !== name || stored.parentId !== parentId;
    }),
    goneKeys: [...previous.placements.keys()].filter((key) => !next.placements.has(key)),
    changedPlacements: [...next.placements].filter(
      ([key, folderId]) => previous.placements.get(key) !== folderId,
    ),
  };
}

function requireValidName(name: string): void {
  const problem = folderNameProblem(name);
  if (problem)
    throw new Error(problem === 'empty' ? MEDIA_FOLDER_ERROR.nameEmpty : MEDIA_FOLDER_ERROR.nameTooLong);
}

/**
 * The folder tables. A folder is only metadata: no file moves, and a placement outlives its item, so that
 * a restored item lands back in its folder. A refusal is an error whose message is its code.
 */
export class MediaFolderStore {
  private readonly statements: ReturnType<typeof prepareStatements>;
  private readonly changeListeners = new ChangeListeners();
  private readonly localEditListeners = new ChangeListeners();

  constructor(private readonly db: Connection) {
    // SQLite compiles the statements here, so both tables must exist before a store is
    // constructed.
    this.statements = prepareStatements(db);
  }

  getState(): LocalFolderState {
    // Each call reads the tables afresh, so changing the returned map does not touch what is
    // stored.
    return { folders: this.statements.folders.all(), placements: new Map(this.statements.placements.all()) };
  }

  /** For the result of a merge: it is no local edit, or a pull would echo back as a push. */
  replaceState(state: LocalFolderState): void {
    // Going straight to `commit` skips the limits and the local-edit listeners, both of which
    // belong to `edit`.
    this.commit(this.getState(), state);
  }

  clear(): void {
    this.replaceState({ folders: [], placements: new Map() });
  }

  createFolder(name: string, parentId: string | null): MediaFolder {
    requireValidName(name);

    const state = this.getState();
    if (state.folders.length >= MEDIA_FOLDER_LIMITS.maxFolders)
      throw new Error(MEDIA_FOLDER_ERROR.folderLimit);

    // The new folder is read back from the end of the resulting list because the operation may
    // adjust what it was given: ' Easter ' under an unknown parent comes back as 'Easter' at the
    // top level.
    const created = this.edit(state, {
      op: 'createFolder',
      folderId: randomUUID(),
      name,
      parentId,
    }).folders.at(-1);
    if (!created) throw new Error('FOLDER_CREATE_FAILED');

    return created;
  }

  renameFolder(folderId: string, name: string): void {
    requireValidName(name);
    this.edit(this.getState(), { op: 'renameFolder', folderId, name });
  }

  deleteFolder(folderId: string): DeleteFolderResult {
    const state = this.getState();
    const folder = state.folders.find((candidate) => candidate.folderId === folderId);
    // An unknown folder is no error: nothing is written and nobody is notified.
    if (!folder) return { movedCount: 0, upToFolderId: null };

    // Lists the folder that each subfolder and each medium sits in, taken before the deletion
    // moves them. Only direct contents count: one subfolder and two media give a `movedCount` of
    // 3, whatever the subfolder holds.
    const homes = [...state.folders.map(({ parentId }) => parentId), ...state.placements.values()];
    this.edit(state, { op: 'deleteFolder', folderId });

    return { movedCount: homes.filter((home) => home === folderId).length, upToFolderId: folder.parentId };
  }

  moveMedia(keys: MediaKey[], folderId: string | null): void {
    this.edit(this.getState(), { op: 'placeMedia', mediaIds: keys, folderId });
  }

  /** After every write that changed something. */
  onChange(listener: () => void): () => void {
    return this.changeListeners.add(listener);
  }

  /** After the operator's own edits only. */
  onLocalEdit(listener: () => void): () => void {
    return this.localEditListeners.add(listener);
  }

  private edit(state: LocalFolderState, op: MediaFolderOp): LocalFolderState {
    const next = applyFolderOps(state, [op]);
    // A replaced state may already exceed the limit, so only growth is refused. With a limit of
    // 100 and 120 placements stored, a result of 120 still passes and 121 fails.
    if (next.placements.size > Math.max(state.placements.size, MEDIA_FOLDER_LIMITS.maxPlacements)) {
      throw new Error(MEDIA_FOLDER_ERROR.placementLimit);
    }

    if (this.commit(state, next)) this.localEditListeners.notify();
    return next;
  }

  /** Writes the difference, and answers whether there was one. */
  private commit(previous: LocalFolderState, next: LocalFolderState): boolean {
    const diff = diffRows(previous, next);
    // An edit without effect ends here, and the false answer also keeps the local-edit listeners
    // quiet.
    if (Object.values(diff).every((rows) => rows.length === 0)) return false;

    const now = Date.now();
    // If one statement fails, the whole difference is rolled back and the error skips the
    // notifications below.
    this.db.transaction(() => {
      for (const folderId of diff.goneFolderIds) this.statements.deleteFolder.run(folderId);
      for (const folder of diff.changedFolders) this.statements.writeFolder.run({ ...folder, now });
      for (const key of diff.goneKeys) this.statements.deletePlacement.run(key);
      for (const placement of diff.changedPlacements) this.statements.writePlacement.run(...placement);
    })();

    // Notifying after the transaction lets a listener that calls `getState` see the new rows.
    this.changeListeners.notify();
    return true;
  }
}
