/** An accent, once its letter is taken apart, or an apostrophe of any kind. */
const UNHEARD = "[\\u0300-\\u036f'’‘ʼ`´]*";
const BETWEEN_WORDS = '[\\s\\p{P}\\p{S}]';
/** What parts the thousands of a number, as in "10,000". */
const THOUSANDS = '[,.](?=\\d{3}(?!\\d))';

/** The form in which a text is searched. Working it out costs more than a search, so long texts keep theirs. */
export function searchableText(text: string): string {
  return text.normalize('NFD').toLowerCase().replaceAll('ß', 'ss');
}

function letterPattern(letter: string): string {
  return RegExp.escape(letter) + UNHEARD + (/\d/.test(letter) ? `(?:${THOUSANDS})?` : '');
}

/**
 * The items that say the words, whatever their accents, apostrophes and punctuation. The first of an item's texts is its
 * title: items that are called exactly so come first, then those with the words in their title.
 */
export function bestMatches<Item>(
  items: readonly Item[],
  query: string,
  searchableTextsOf: (item: Item) => readonly string[],
): readonly Item[] {
  const words = searchableText(query)
    .replace(new RegExp(UNHEARD, 'g'), '')
    .replace(new RegExp(`(?<=\\d)${THOUSANDS}`, 'g'), '')
    .split(new RegExp(`${BETWEEN_WORDS}+`, 'u'))
    .filter(Boolean);
  if (words.length === 0) return items;

  const wanted = words.map((word) => [...word].map(letterPattern).join('')).join(`${BETWEEN_WORDS}+`);
  const said = new RegExp(wanted, 'u');
  const wholeTitle = new RegExp(`^${BETWEEN_WORDS}*${wanted}${BETWEEN_WORDS}*$`, 'u');
  const [called, titled, others]: [Item[], Item[], Item[]] = [[], [], []];

  for (const item of items) {
    const [title = '', ...texts] = searchableTextsOf(item);
    if (wholeTitle.test(title)) called.push(item);
    else if (said.test(title)) titled.push(item);
    else if (texts.some((text) => said.test(text))) others.push(item);
  }
  return [...called, ...titled, ...others];
}
