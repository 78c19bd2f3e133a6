/*
 * Builds songs out of nothing but an index, so that repeated runs work on the same data.
 * madeUpSong gives the lines of a song seeds of their own, and phrase turns a seed into words with
 * a small number generator.
 */
import type { SongData } from '@shared/song/song';

const WORDS = `grace mercy light morning river glory shepherd mountain praise holy faithful kingdom
  promise wonder anchor harvest refuge crown spirit water living ever rising shelter`.split(/\s+/);

const SECTIONS = ['verse', 'chorus', 'verse', 'chorus', 'bridge', 'chorus'] as const;

function phrase(seed: number, length: number): string {
  // Without the added one, seed 0 would keep the state at 0 and repeat one word.
  let state = seed + 1;
  return Array.from({ length }, () => {
    state = (state * 48_271) % 2_147_483_647;
    return WORDS[state % WORDS.length];
  }).join(' ');
}

/** A song of ordinary size, always the same for one index. */
export function madeUpSong(index: number): SongData {
  return {
    id: `song-${index}`,
    title: `${phrase(index, 3)} ${index}`,
    metadata: { createdAt: index, updatedAt: index },
    slides: SECTIONS.map((section, slide) => ({
      id: `slide-${slide}`,
      section,
      lines: [0, 1, 2, 3].map((line) => phrase(index * 100 + slide * 10 + line, 7)),
    })),
  };
}
