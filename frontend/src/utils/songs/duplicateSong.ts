/*
 * Looks for a library song that a given song would duplicate. The index groups songs by a
 * normalised title, and only songs under the same key have their words compared.
 */
import { lineKey, tokensOf } from '@shared/song/lines/lineKeys';
import type { SongData } from '@shared/song/song';

const SIMILAR_SCORE = 0.8;
const SAME_SCORE = 0.98;

type ComparedSong = Pick<SongData, 'title' | 'slides'>;

/** "Amazing Grace (Live)" is still Amazing Grace. */
const titleKeyOf = (title: string) => lineKey(title.replace(/\(.*?\)/g, '')) || lineKey(title);

const wordsOf = ({ slides }: ComparedSong) => new Set(slides.flatMap(({ lines }) => lines.flatMap(tokensOf)));

export function indexSongsByTitle(songs: readonly ComparedSong[]): Map<string, ComparedSong[]> {
  return Map.groupBy(songs, ({ title }) => titleKeyOf(title));
}

/** The library song of that title whose words are closest. Order, repeats and slide breaks do not count. */
export function findDuplicateSongMatch(
  song: ComparedSong,
  index: ReadonlyMap<string, ComparedSong[]>,
): { title: string; kind: 'same' | 'similar' } | undefined {
  const namesakes = index.get(titleKeyOf(song.title));
  // Without a namesake no words are compared, however alike another song may be.
  if (!namesakes) return undefined;

  // Twice the shared words over the sum of both sets: 10 words against 8, all 8 shared, give 16 /
  // 18 = 0.89, so "similar". Two songs without words give NaN, which the filter drops.
  const words = wordsOf(song);
  const [best] = namesakes
    .map((other) => {
      const otherWords = wordsOf(other);
      return {
        title: other.title,
        score: (2 * words.intersection(otherWords).size) / (words.size + otherWords.size),
      };
    })
    .filter(({ score }) => score >= SIMILAR_SCORE)
    .sort((a, b) => b.score - a.score);

  return best && { title: best.title, kind: best.score >= SAME_SCORE ? 'same' : 'similar' };
}
