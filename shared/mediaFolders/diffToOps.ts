/*
 * Compares the local folders and placements with the last agreed cloud state and writes the
 * difference as ops. Folders are matched by id, media by cloud id, and the ops come out in an
 * order in which they can be replayed one after another.
 */
import { chunk } from '../utils/collections/chunk';
import { foldersById, topoOrder } from './folderTree';
import {
  type CloudFolderState,
  cloudMediaKey,
  type LocalFolderState,
  MEDIA_FOLDER_LIMITS,
  type MediaFolderOp,
  parseMediaKey,
} from './types';

function placementOps(local: LocalFolderState, base: CloudFolderState): MediaFolderOp[] {
  // Media known only to this computer has no cloud id to send.
  const localIds = [...local.placements.keys()]
    .map(parseMediaKey)
    .flatMap(({ kind, id }) => (kind === 'cloud' ? [id] : []));
  const targetOf = (mediaId: string) => local.placements.get(cloudMediaKey(mediaId)) ?? null;

  // The base keys are needed too: media taken out of its folder has no local entry left, and its
  // target becomes null.
  const moved = [...new Set([...base.placements.keys(), ...localIds])]
    .filter((mediaId) => targetOf(mediaId) !== (base.placements.get(mediaId) ?? null))
    .sort();

  return [...Map.groupBy(moved, targetOf)]
    .sort(([first], [second]) => (first ?? '').localeCompare(second ?? ''))
    .flatMap(([folderId, group]) =>
      chunk(group, MEDIA_FOLDER_LIMITS.maxMediaPerPlace).map(
        (mediaIds): MediaFolderOp => ({ op: 'placeMedia', mediaIds, folderId }),
      ),
    );
}

/** What this computer changed since `base`. A parent only changes through a delete, so there is no op for it. */
export function diffToOps(local: LocalFolderState, base: CloudFolderState): MediaFolderOp[] {
  const baseFolders = foldersById(base.folders);
  const localFolders = foldersById(local.folders);

  // A child created before its parent would land at the top level.
  const created = topoOrder(local.folders.filter(({ folderId }) => !baseFolders.has(folderId)));
  const renamed = local.folders.filter(
    ({ folderId, name }) => (baseFolders.get(folderId)?.name ?? name) !== name,
  );
  const deleted = base.folders.filter(({ folderId }) => !localFolders.has(folderId));

  // Folders must exist before media is placed in them. Deletes come last, once moved media has
  // left the folders.
  return [
    ...created.map((folder): MediaFolderOp => ({ op: 'createFolder', ...folder })),
    ...renamed.map(({ folderId, name }): MediaFolderOp => ({ op: 'renameFolder', folderId, name })),
    ...placementOps(local, base),
    ...deleted.map(({ folderId }): MediaFolderOp => ({ op: 'deleteFolder', folderId })),
  ];
}
