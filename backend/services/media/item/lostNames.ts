import type { MediaIndexEntry } from '../mediaIndex/indexRecords';
import type { MediaItemInfo } from './mediaItemInfo';

/** No name was recorded, and the file's own says nothing. */
export function isLostMediaName({ metaName, originalFile }: MediaItemInfo): boolean {
  return !metaName && /^original\.[a-z0-9]+$/i.test(originalFile);
}

/** Names each entry like "Video · Dec 4, 2025 (2)", in place. Needs all of a day's items at once to number them. */
export function finalizeLostNames(entries: readonly MediaIndexEntry[]): void {
  const countByName = new Map<string, number>();

  for (const entry of entries.toSorted((first, second) => first.addedAt - second.addedAt)) {
    const day = new Date(entry.addedAt).toLocaleDateString('en-US', { dateStyle: 'medium' });
    const name = `${entry.type === 'photo' ? 'Photo' : 'Video'} · ${day}`;
    const count = (countByName.get(name) ?? 0) + 1;

    countByName.set(name, count);
    entry.name = count === 1 ? name : `${name} (${count})`;
  }
}
