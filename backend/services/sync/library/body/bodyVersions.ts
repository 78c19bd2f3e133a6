import type { LibraryBodyKind } from '@cloud/sync/limits';
import { isRecord } from '@shared/utils/isRecord';

/** The highest form of each kind's body that this build reads. */
export const BODY_VERSION: Readonly<Record<LibraryBodyKind, number>> = { song: 2, slide: 1, preset: 1 };

/** The form in which an item goes up: the lowest that holds it, so that older builds can still read it. */
export function bodyVersionFor(kind: LibraryBodyKind, data: unknown): number {
  const versions = kind === 'song' && isRecord(data) && Array.isArray(data.versions) ? data.versions : [];
  return versions.some((version) => isRecord(version) && Array.isArray(version.slides)) ? 2 : 1;
}
