import type { CloudMedia } from '../cloudList/CloudMedia';
import type { CloudMediaList } from '../cloudList/CloudMediaList';
import type { MediaOnDisk } from '../engine/mediaOnDisk';

interface DownloadWishes {
  /** What somebody has clicked. */
  requested: Iterable<string>;
  pinned: readonly string[];
  everything: boolean;
}

/** The files to fetch, in their order: what was asked for, what the service needs, and then the rest if it is wanted. */
export function planDownloads(
  { requested, pinned, everything }: DownloadWishes,
  cloud: CloudMediaList,
  disk: MediaOnDisk,
): CloudMedia[] {
  const asked = new Set([...requested].flatMap((id) => cloud.find(id) ?? []));
  const kept = [...pinned.flatMap((id) => cloud.find(id) ?? []), ...(everything ? cloud.list() : [])];
  // What the operator has deleted comes back only when somebody asks for it.
  const wanted = [...asked, ...kept.filter(({ localId }) => !disk.isInTrash(localId))];

  return [...new Set(wanted)].filter(({ localId }) => !disk.isHere(localId));
}
