import type { PlainTextSlideData } from '@shared/slides/deck';
import type { LyricSlide, SongData } from '@shared/song/song';
import { bestMatches, searchableText } from './textSearch';

/** Records are replaced, never changed, so the texts of each are prepared once. */
function searchOver<Item extends object>(textsOf: (item: Item) => Array<string | undefined>) {
  const known = new WeakMap<Item, string[]>();

  const searchableTextsOf = (item: Item) => {
    const texts = known.get(item) ?? textsOf(item).map((text = '') => searchableText(text));
    known.set(item, texts);
    return texts;
  };
  return (items: readonly Item[], query: string) => bestMatches(items, query, searchableTextsOf);
}

const wordsOf = (slides: readonly LyricSlide[]) => slides.map(({ lines }) => lines.join('\n')).join('\n');

/** A version can have words of its own, as in another language. */
export const searchSongs = searchOver<SongData>(({ title, artist, slides, versions = [] }) => [
  title,
  artist,
  wordsOf(slides),
  ...versions.map((version) => wordsOf(version.slides ?? [])),
]);

export const searchDecks = searchOver<PlainTextSlideData>(({ title, content }) => [title, content]);
