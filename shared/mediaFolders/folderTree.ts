import type { MediaFolder } from './types';

export type FolderMap = Map<string, MediaFolder>;

/** Copies of the folders by id, in their order. */
export function foldersById(folders: readonly MediaFolder[]): FolderMap {
  return new Map(folders.map((folder) => [folder.folderId, { ...folder }]));
}

/** The folder itself or its nearest ancestor that is present. `history` lists the newest knowledge first. */
export function resolveUp(
  folderId: string | null,
  present: { has(folderId: string): boolean },
  history: readonly FolderMap[],
): string | null {
  const visited = new Set<string>();
  let current = folderId;

  while (current !== null && !present.has(current)) {
    const missing = current;
    if (visited.has(missing)) return null;

    visited.add(missing);
    current = history.find((known) => known.has(missing))?.get(missing)?.parentId ?? null;
  }

  return current;
}

/** Parents before their children; otherwise in the given order. */
export function topoOrder(folders: readonly MediaFolder[]): MediaFolder[] {
  const byId = foldersById(folders);
  const reached = new Set<string>();
  const ordered: MediaFolder[] = [];

  const visit = (folder: MediaFolder | undefined): void => {
    if (!folder || reached.has(folder.folderId)) return;

    reached.add(folder.folderId);
    if (folder.parentId !== null) visit(byId.get(folder.parentId));
    ordered.push(folder);
  };

  folders.forEach(visit);
  return ordered;
}

/** Sends the folder that closes a parent loop to the top level, in place. */
export function breakCycles(folders: FolderMap): void {
  for (const start of folders.values()) {
    const seen = new Set([start.folderId]);
    let current: MediaFolder | undefined = start;

    while (current?.parentId) {
      if (seen.has(current.parentId)) {
        current.parentId = null;
        break;
      }

      seen.add(current.parentId);
      current = folders.get(current.parentId);
    }
  }
}
