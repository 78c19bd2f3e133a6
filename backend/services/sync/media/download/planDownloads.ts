/*
 * Merges the wishes into one list without duplicates, keeps what the disk lacks, and sorts it by
 * urgency.
 */
import type { CloudMedia } from '../cloudList/CloudMedia';
import type { CloudMediaList } from '../cloudList/CloudMediaList';
import type { MediaOnDisk } from '../engine/mediaOnDisk';
import { byUrgency, type Transfer } from '../transfer/transferOrder';

export interface Download extends Transfer {
  item: CloudMedia;
}

interface DownloadWishes {
  /** What somebody has clicked. */
  requested: Iterable<string>;
  serviceIds: readonly string[];
  /** Of songs and designs. */
  libraryIds: readonly string[];
  everything: boolean;
}

/** The files to fetch, in their order. */
export function planDownloads(
  { requested, serviceIds, libraryIds, everything }: DownloadWishes,
  cloud: CloudMediaList,
  disk: MediaOnDisk,
): Download[] {
  // An id that the cloud's list does not know yields nothing and drops out.
  const itemsOf = (ids: Iterable<string>) => [...ids].flatMap((id) => cloud.find(id) ?? []);
  const urgent = new Set([...itemsOf(requested), ...itemsOf(serviceIds)]);
  // Sets compare by identity. The list hands out the same object for either id, so an item wished
  // for twice stays one download and keeps its urgency.
  const wanted = new Set([...urgent, ...itemsOf(libraryIds), ...(everything ? cloud.list() : [])]);

  return [...wanted]
    .filter(disk.lacks)
    .map((item) => ({ item, isUrgent: urgent.has(item), bytes: item.byteSize }))
    .sort(byUrgency);
}
