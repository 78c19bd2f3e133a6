/*
 * Converts folder state between the cloud's plain lists and the in-memory form, whose placements
 * are a Map, and splits edits into pushes. The revision exists only in the wire form: reading
 * drops it, and writing needs it passed in.
 */
import { chunk } from '../utils/collections/chunk';
import { type CloudFolderState, MEDIA_FOLDER_LIMITS, type MediaFolder, type MediaFolderOp } from './types';

/** The cloud's answer to a folder fetch and to each folder push. */
export interface CloudFolderList {
  foldersRevision: number;
  folders: MediaFolder[];
  placements: { mediaId: string; folderId: string }[];
}

/**
 * If a media id is listed twice, the later folder wins.
 */
export function cloudStateFromWire(list: CloudFolderList): CloudFolderState {
  return {
    folders: list.folders.map(({ folderId, name, parentId }) => ({ folderId, name, parentId })),
    placements: new Map(list.placements.map(({ mediaId, folderId }) => [mediaId, folderId])),
  };
}

export function cloudStateToWire(state: CloudFolderState, foldersRevision: number): CloudFolderList {
  return {
    foldersRevision,
    folders: state.folders.map((folder) => ({ ...folder })),
    placements: [...state.placements].map(([mediaId, folderId]) => ({ mediaId, folderId })),
  };
}

export function chunkFolderOps(ops: readonly MediaFolderOp[]): MediaFolderOp[][] {
  return chunk(ops, MEDIA_FOLDER_LIMITS.maxOpsPerPush);
}
