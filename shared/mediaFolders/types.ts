/** `m:<cloud media id>` for media the church's cloud knows, `l:<local id>` for media only this computer has. */
export type MediaKey = string;

/** What a folder is called until somebody names it. */
export const NEW_FOLDER_NAME = 'New folder';

export interface MediaFolder {
  folderId: string;
  name: string;
  parentId: string | null;
}

/** The order of both members is kept by every rule. An item without a placement is at the top level. */
export interface FolderState {
  readonly folders: readonly MediaFolder[];
  readonly placements: ReadonlyMap<string, string>;
}

/** Placements keyed by cloud media id. */
export type CloudFolderState = FolderState;

/** Placements keyed by `MediaKey`. */
export type LocalFolderState = FolderState;

export const EMPTY_CLOUD_FOLDER_STATE: CloudFolderState = { folders: [], placements: new Map() };

export type MediaFolderOp =
  | { op: 'createFolder'; folderId: string; name: string; parentId: string | null }
  | { op: 'renameFolder'; folderId: string; name: string }
  | { op: 'deleteFolder'; folderId: string }
  | { op: 'placeMedia'; mediaIds: string[]; folderId: string | null };

export interface MediaFolderPlacement {
  localId: string | null;
  mediaId: string | null;
  folderId: string;
}

export interface MediaFoldersSnapshot {
  folders: MediaFolder[];
  placements: MediaFolderPlacement[];
}

export interface DeleteFolderResult {
  /** Sub-folders and items that moved up one level. */
  movedCount: number;
  upToFolderId: string | null;
}

export const MEDIA_FOLDERS_CHANGED_CHANNEL = 'media-folders:changed';

/** The cloud enforces the same numbers. */
export const MEDIA_FOLDER_LIMITS = {
  maxOpsPerPush: 50,
  maxMediaPerPlace: 500,
  maxFolders: 500,
  maxPlacements: 10_000,
  maxNameLength: 60,
} as const;

/** A refused edit fails with an error whose message is exactly one of these. */
export const MEDIA_FOLDER_ERROR = {
  nameEmpty: 'FOLDER_NAME_EMPTY',
  nameTooLong: 'FOLDER_NAME_TOO_LONG',
  folderLimit: 'FOLDER_LIMIT',
  placementLimit: 'PLACEMENT_LIMIT',
  unavailable: 'FOLDERS_UNAVAILABLE',
} as const;

export const MEDIA_FOLDER_ID_PATTERN = /^[A-Za-z0-9_-]{8,64}$/;

export function folderNameProblem(name: string): 'empty' | 'too_long' | null {
  const { length } = name.trim();
  if (length === 0) return 'empty';

  return length > MEDIA_FOLDER_LIMITS.maxNameLength ? 'too_long' : null;
}

export function cloudMediaKey(mediaId: string): MediaKey {
  return `m:${mediaId}`;
}

export function localMediaKey(localId: string): MediaKey {
  return `l:${localId}`;
}

export function parseMediaKey(key: MediaKey): { kind: 'cloud' | 'local'; id: string } {
  return { kind: key.startsWith('m:') ? 'cloud' : 'local', id: key.slice(2) };
}
