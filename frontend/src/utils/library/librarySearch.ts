import type { PlainTextSlideData } from '@shared/slides/deck';
import type { SongData } from '@shared/song/song';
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

export const searchSongs = searchOver<SongData>(({ title, artist, slides }) => [
  title,
  artist,
  slides.map((slide) => slide.lines.join('\n')).join('\n'),
]);

export const searchDecks = searchOver<PlainTextSlideData>(({ title, content }) => [title, content]);
