/*
 * Finds which photo subjects a text mentions by looking up its words, one at a time, in a reversed
 * index of the subject lists. Matching is by whole word, so each form has to be listed by itself.
 */
import type { BackgroundSubject } from './backgroundLabels';

/** The words by which a text names what a photo can show. */
const SUBJECT_WORDS: Record<BackgroundSubject, string> = {
  sky: 'sky skies heaven heavens cloud clouds',
  sunrise: 'sunrise dawn daybreak morning mornings',
  sunset: 'sunset dusk evening evenings',
  mountain: 'mountain mountains hill hills rock',
  ocean: 'ocean oceans sea seas wave waves shore',
  water: 'water waters river rivers stream streams lake well spring thirst thirsty',
  field: 'field fields pasture pastures harvest meadow seed seeds grain',
  forest: 'forest forests tree trees woods branch branches vine',
  flowers: 'flower flowers lily lilies bloom blooms garden',
  snow: 'snow snows winter',
  desert: 'desert deserts wilderness',
  stars: 'star stars night nights',
  light: 'light lights lamp lamps candle candles shine shines',
  path: 'path paths road roads way journey walk',
  bible: 'bible scripture scriptures',
  lamb: 'lamb lambs sheep shepherd flock',
  cross: 'cross crucified calvary',
  tomb: 'tomb grave risen resurrection',
  thorns: 'thorn thorns crown',
  fire: 'fire fires flame flames burning',
  storm: 'storm storms wind winds thunder',
  palm: 'palm palms hosanna',
  birds: 'bird birds sparrow sparrows dove doves eagle eagles wings',
};

/**
 * A word maps to one subject; if it stood in two lists, the later list would win.
 */
const SUBJECT_OF_WORD = new Map(
  Object.entries(SUBJECT_WORDS).flatMap(([subject, words]) =>
    words.split(' ').map((word) => [word, subject]),
  ),
);

/** In the order in which the text names them. */
export function subjectsInText(text: string): string[] {
  // Apostrophes and digits split words, so "heaven's" gives "heaven" and "s". A text without
  // letters gives an empty list.
  const words = text.toLowerCase().match(/\p{L}+/gu) ?? [];
  // Unknown words add nothing, and repeats keep their first place: "waves, sea, night" gives
  // ocean, then stars.
  return [...new Set(words.flatMap((word) => SUBJECT_OF_WORD.get(word) ?? []))];
}
