import { breakCycles, type FolderMap, foldersById, resolveUp, topoOrder } from './folderTree';
import {
  type CloudFolderState,
  cloudMediaKey,
  type LocalFolderState,
  type MediaFolder,
  type MediaKey,
  NEW_FOLDER_NAME,
  parseMediaKey,
} from './types';

function mergeFolderRecords(base: FolderMap, local: FolderMap, cloud: FolderMap): FolderMap {
  const merged: FolderMap = new Map();

  for (const [folderId, theirs] of cloud) {
    const ours = local.get(folderId);
    const before = base.get(folderId);

    if (ours) {
      merged.set(folderId, {
        folderId,
        name: before?.name === ours.name ? theirs.name : ours.name,
        parentId: before?.parentId === ours.parentId ? theirs.parentId : ours.parentId,
      });
    } else if (!before) {
      merged.set(folderId, { ...theirs });
    }
  }

  for (const [folderId, ours] of local) {
    if (!cloud.has(folderId) && !base.has(folderId)) merged.set(folderId, { ...ours });
  }

  return merged;
}

/**
 * What this computer changed since `base` wins, because it is about to be pushed; otherwise the cloud wins.
 * A deletion wins on either side, and whatever the folder held moves up.
 */
export function mergeThreeWay(
  base: CloudFolderState,
  local: LocalFolderState,
  cloud: CloudFolderState,
): LocalFolderState {
  const baseFolders = foldersById(base.folders);
  const localFolders = foldersById(local.folders);
  const cloudFolders = foldersById(cloud.folders);
  const folders = mergeFolderRecords(baseFolders, localFolders, cloudFolders);
  const settle = (folderId: string | null) =>
    resolveUp(folderId, folders, [cloudFolders, baseFolders, localFolders]);

  for (const folder of folders.values()) folder.parentId = settle(folder.parentId);
  breakCycles(folders);

  const cloudKeys = [...base.placements.keys(), ...cloud.placements.keys()].map(cloudMediaKey);
  const placements = new Map<MediaKey, string>();

  for (const key of new Set([...local.placements.keys(), ...cloudKeys])) {
    const { kind, id } = parseMediaKey(key);
    const ours = local.placements.get(key);
    const followsCloud = kind === 'cloud' && ours === base.placements.get(id);
    const folderId = settle((followsCloud ? cloud.placements.get(id) : ours) ?? null);

    if (folderId !== null) placements.set(key, folderId);
  }

  return { folders: [...folders.values()], placements };
}

/**
 * On a team's first sync, a local folder with the same name in the same place becomes the church's folder. Later this holds
 * for those that both sides have made since `base`, but for one that has yet to get its name.
 */
export function remapFirstSync(
  local: LocalFolderState,
  cloud: CloudFolderState,
  base?: CloudFolderState,
): LocalFolderState {
  const agreed = foldersById(base?.folders ?? []);
  const cloudFolders = foldersById(cloud.folders);
  const claimed = new Set(local.folders.map(({ folderId }) => folderId).filter((id) => cloudFolders.has(id)));
  const adopted = new Map<string, MediaFolder>();

  const mapId = (folderId: string) => adopted.get(folderId)?.folderId ?? folderId;
  const parentOf = ({ parentId }: MediaFolder) => (parentId === null ? null : mapId(parentId));
  const spelling = ({ name }: MediaFolder) => name.trim().toLocaleLowerCase();

  for (const ours of topoOrder(local.folders)) {
    if (cloudFolders.has(ours.folderId) || agreed.has(ours.folderId)) continue;
    if (base && ours.name === NEW_FOLDER_NAME) continue;

    const match = cloud.folders.find(
      (theirs) =>
        !claimed.has(theirs.folderId) &&
        !agreed.has(theirs.folderId) &&
        theirs.parentId === parentOf(ours) &&
        spelling(theirs) === spelling(ours),
    );
    if (!match) continue;

    adopted.set(ours.folderId, match);
    claimed.add(match.folderId);
  }

  if (adopted.size === 0) return local;

  return {
    folders: local.folders.map((folder) => ({
      folderId: mapId(folder.folderId),
      name: adopted.get(folder.folderId)?.name ?? folder.name,
      parentId: parentOf(folder),
    })),
    placements: new Map([...local.placements].map(([key, folderId]) => [key, mapId(folderId)])),
  };
}

/** The cloud refused this computer's edits: back to `base`, keeping where local-only media is filed. */
export function revertToBase(local: LocalFolderState, base: CloudFolderState): LocalFolderState {
  const folders = foldersById(base.folders);
  const history = [foldersById(local.folders)];
  const placements = new Map(
    [...base.placements].map(([mediaId, folderId]) => [cloudMediaKey(mediaId), folderId]),
  );

  for (const [key, filedIn] of local.placements) {
    const folderId = parseMediaKey(key).kind === 'local' ? resolveUp(filedIn, folders, history) : null;
    if (folderId !== null) placements.set(key, folderId);
  }

  return { folders: [...folders.values()], placements };
}

/** Moves media whose upload finished to its cloud key. A cloud key that is there already is the newer intent. */
export function rekeyUploaded(
  local: LocalFolderState,
  mediaIdForLocal: (localId: string) => string | null,
): { state: LocalFolderState; changed: boolean } {
  const placements = new Map(local.placements);
  let changed = false;

  for (const [key, folderId] of local.placements) {
    const { kind, id } = parseMediaKey(key);
    const mediaId = kind === 'local' ? mediaIdForLocal(id) : null;
    if (mediaId === null) continue;

    placements.delete(key);
    if (!local.placements.has(cloudMediaKey(mediaId))) placements.set(cloudMediaKey(mediaId), folderId);
    changed = true;
  }

  return { state: changed ? { folders: local.folders, placements } : local, changed };
}
