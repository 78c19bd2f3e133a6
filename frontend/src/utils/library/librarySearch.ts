import type { PlainTextSlideData } from '@shared/slides/deck';
import type { SongData } from '@shared/song/song';

/** Records are replaced, never changed, so the lower-cased text of each is worked out once. */
function searchOver<Item extends object>(textsOf: (item: Item) => Array<string | undefined>) {
  const known = new WeakMap<Item, string>();

  // A search box holds no line break, so no match can run from one text into the next.
  const textOf = (item: Item) => {
    const text = known.get(item) ?? textsOf(item).join('\n').toLowerCase();
    known.set(item, text);
    return text;
  };

  return (items: readonly Item[], query: string): readonly Item[] => {
    const wanted = query.toLowerCase();
    return query.trim() ? items.filter((item) => textOf(item).includes(wanted)) : items;
  };
}

export const searchSongs = searchOver<SongData>(({ title, artist, slides }) => [
  title,
  artist,
  ...slides.map((slide) => slide.lines.join('\n')),
]);

export const searchDecks = searchOver<PlainTextSlideData>(({ title, content }) => [title, content]);
