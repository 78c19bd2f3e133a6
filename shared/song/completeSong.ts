import { withoutNulls } from '../utils/withoutNulls';
import type { LyricSlide, SongData } from './song';

/** A song as it is stored, with everything that the program reads without asking. Other clients leave out what is empty. */
export function completeSong(stored: SongData): SongData {
  const song = withoutNulls(stored);
  return {
    ...song,
    title: song.title ?? '',
    slides: withLines(song.slides),
    ...(song.versions && {
      versions: song.versions.map((version) =>
        version.slides ? { ...version, slides: withLines(version.slides) } : version,
      ),
    }),
  };
}

function withLines(slides: readonly LyricSlide[] | undefined): LyricSlide[] {
  return (slides ?? []).map((slide) => ({ ...slide, lines: slide.lines ?? [] }));
}
