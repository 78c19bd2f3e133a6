import type { SongData } from './song';

export const IMPORT_TAG_PREFIX = 'imported-from-';

/** Import formats whose slide breaks are the church's own, kept one to one. */
const CHURCH_WALLED_IMPORT_SOURCES: ReadonlySet<string> = new Set([
  'propresenter6',
  'propresenter7',
  'easyworship6',
  'easyworship7',
  'openlp',
  'pptx',
]);

/** Who made a song's slide breaks. */
export type WallSource = 'engine' | 'church' | 'machine' | 'unknown';

function importSourceOf(song: SongData): string | undefined {
  return song.metadata?.tags
    ?.find((tag) => tag.startsWith(IMPORT_TAG_PREFIX))
    ?.slice(IMPORT_TAG_PREFIX.length);
}

/** Only imported labels are known to be a person's: in a pasted song they may be saved guesses. */
export function labelsTrusted(song: SongData): boolean {
  return importSourceOf(song) !== undefined && !song.smartSplitApplied;
}

export function wallSource(song: SongData): WallSource {
  if (song.smartSplitApplied) return 'engine';

  const source = importSourceOf(song);
  if (source === undefined) return 'unknown';
  return CHURCH_WALLED_IMPORT_SOURCES.has(source) ? 'church' : 'machine';
}
