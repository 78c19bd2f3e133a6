import { isRecord } from '../utils/isRecord';

/**
 * The words of a song and of each of its versions, a text to each. Rows are read as they are stored, since a
 * song that an old or a newer version wrote was sung all the same.
 */
export function libraryWords(song: unknown): string[] {
  if (!isRecord(song)) return [];

  const versions = Array.isArray(song.versions) ? song.versions.filter(isRecord) : [];
  return [song, ...versions]
    .map(({ slides }) => wordsOfSlides(slides))
    .filter((words) => words.trim() !== '');
}

/** A row without slides is no song. */
export function allLibraryWords(rows: readonly unknown[]): string[] {
  return rows.filter((row) => isRecord(row) && Array.isArray(row.slides)).flatMap(libraryWords);
}

function wordsOfSlides(slides: unknown): string {
  if (!Array.isArray(slides)) return '';
  return slides
    .flatMap((slide) => (isRecord(slide) && Array.isArray(slide.lines) ? [slide.lines.join('\n')] : []))
    .join('\n');
}
