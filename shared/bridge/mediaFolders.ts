/*
 * Declares the media folder channels with the schemas of their arguments, and binds them for
 * callers that expect a promise to reject when a request is refused. A request goes through its
 * bound member and then through `rejectingRefusals`, while the push of changes is handed on as it
 * is.
 */
import { z } from 'zod';
import {
  type DeleteFolderResult,
  MEDIA_FOLDER_ID_PATTERN,
  MEDIA_FOLDER_LIMITS,
  MEDIA_FOLDERS_CHANGED_CHANNEL,
  type MediaFolder,
  type MediaFoldersSnapshot,
} from '../mediaFolders/types';
import { type Failure, invoke, isFailure, push } from './contract';
import { bindChannels, type Messaging } from './wiring/bindChannels';

const folderId = z.string().regex(MEDIA_FOLDER_ID_PATTERN);
/**
 * An empty list passes; each id needs 1 to 128 characters.
 */
const localIds = z.array(z.string().min(1).max(128)).max(MEDIA_FOLDER_LIMITS.maxPlacements);

/**
 * Creating and moving accept null in place of a folder id, but renaming and deleting need an id
 * that fits the pattern.
 */
export const mediaFolderChannels = {
  listFolders: invoke('media-folders:list').returns<MediaFoldersSnapshot | Failure>(),
  createFolder: invoke('media-folders:create', z.string(), folderId.nullable()).returns<
    MediaFolder | Failure
  >(),
  renameFolder: invoke('media-folders:rename', folderId, z.string()).returns<null | Failure>(),
  deleteFolder: invoke('media-folders:delete', folderId).returns<DeleteFolderResult | Failure>(),
  moveToFolder: invoke('media-folders:move', localIds, folderId.nullable()).returns<null | Failure>(),
  onFoldersChanged: push<MediaFoldersSnapshot>(MEDIA_FOLDERS_CHANGED_CHANNEL),
};

function rejectingRefusals<Args extends unknown[], Value>(call: (...args: Args) => Promise<Value | Failure>) {
  return async (...args: Args): Promise<Value> => {
    const reply = await call(...args);
    // `||` rather than `??`, so that an empty error text also gets the fallback message.
    if (isFailure(reply)) throw new Error(reply.error || 'Media folders request failed');

    // For a rename or a move the value is null, which counts as success.
    return reply;
  };
}

/** Each call resolves with its value, or rejects with an error whose message is a `MEDIA_FOLDER_ERROR` code. */
export function bindMediaFolderChannels(messaging: Messaging) {
  const members = bindChannels(messaging, mediaFolderChannels);

  return {
    listFolders: rejectingRefusals(members.listFolders),
    createFolder: rejectingRefusals(members.createFolder),
    renameFolder: rejectingRefusals(members.renameFolder),
    deleteFolder: rejectingRefusals(members.deleteFolder),
    moveToFolder: rejectingRefusals(members.moveToFolder),
    onFoldersChanged: members.onFoldersChanged,
  };
}
