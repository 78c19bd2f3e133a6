import { isRecord } from '../../utils/isRecord';
import type { SongVersion } from '../song';
import { ORIGINAL_VERSION_ID } from '../versions';

/** A song as it travels: its members are read by name, since a newer build may have added some. */
export type SongBody = Record<string, unknown>;

export const IMPLICIT_ORIGINAL: SongVersion = { id: ORIGINAL_VERSION_ID, name: 'Original' };

/** One side's versions, with Original apart from the others. */
export interface SideVersions {
  listed: boolean;
  original: SongVersion;
  others: SongVersion[];
  byId: ReadonlyMap<string, SongVersion>;
}

/** Null when the side lists a version twice, so that its versions can't be told apart. */
export function readVersions({ versions }: SongBody): SideVersions | null {
  const entries = Array.isArray(versions) ? versions.filter(isVersion) : [];
  const byId = new Map(entries.map((version) => [version.id, version]));
  if (byId.size < entries.length) return null;

  return {
    listed: entries.length > 0,
    original: byId.get(ORIGINAL_VERSION_ID) ?? IMPLICIT_ORIGINAL,
    others: entries.filter(({ id }) => id !== ORIGINAL_VERSION_ID),
    byId,
  };
}

export function hasVersionData({ versions, defaultVersionId }: SongBody): boolean {
  return (Array.isArray(versions) && versions.length > 0) || typeof defaultVersionId === 'string';
}

function isVersion(entry: unknown): entry is SongVersion {
  return isRecord(entry) && typeof entry.id === 'string' && typeof entry.name === 'string';
}
