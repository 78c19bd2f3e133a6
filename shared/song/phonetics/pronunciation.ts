import { LRUCache } from 'lru-cache';

/** Words of hymns and worship songs that the dictionary lacks, or says another way than they are sung. */
const EXTRA_PRONUNCIATIONS = new Map(
  Object.entries({
    alleluia: 'AE2 L AH0 L UW1 Y AH0',
    "e'en": 'IY1 N',
    "e'er": 'EH1 R',
    "ev'ry": 'EH1 V R IY0',
    every: 'EH1 V R IY0',
    "heav'n": 'HH EH1 V N',
    "heav'nly": 'HH EH1 V N L IY0',
    hosanna: 'HH OW0 Z AE1 N AH0',
    "ne'er": 'N EH1 R',
    "o'er": 'AO1 R',
    "pow'r": 'P AW1 R',
    saith: 'S EH1 TH',
    saviour: 'S EY1 V Y ER0',
    selah: 'S EY1 L AH0',
    yahweh: 'Y AA1 W EY2',
  }),
);

let dictionary: string | undefined;

/** A song says the same few hundred words over and over. A word that nobody knows has no phonemes here. */
const knownWords = new LRUCache<string, readonly string[]>({ max: 5000 });

/** Loads the pronouncing dictionary, which is several megabytes and so no part of the page's start. */
export async function ensurePronunciations(): Promise<void> {
  dictionary ??= (await import('./pronouncingDictionary')).DICTIONARY_TEXT;
}

/** A binary search of the dictionary's lines. */
function lookUp(word: string, lines: string): string | undefined {
  const prefix = `${word} `;
  let low = 0;
  let high = lines.length;

  while (low < high) {
    const end = lines.indexOf('\n', Math.floor((low + high) / 2));
    const start = lines.lastIndexOf('\n', end - 1) + 1;
    const line = lines.slice(start, end);

    if (line.startsWith(prefix)) return line.slice(prefix.length);
    if (line < prefix) low = end + 1;
    else high = start;
  }
  return undefined;
}

/** The word's ARPAbet phonemes; each vowel ends in its stress digit. */
export function pronunciationOf(word: string): readonly string[] | null {
  if (!dictionary) {
    throw new Error(
      'Pronunciation dictionary is not loaded. await ensurePronunciations() before lyric chunking, rhyme or syllable work.',
    );
  }

  const phonemes = knownWords.get(word) ?? phonemesOf(word, dictionary);
  knownWords.set(word, phonemes);
  return phonemes.length > 0 ? phonemes : null;
}

function phonemesOf(word: string, lines: string): string[] {
  const spelling = word
    .normalize('NFD')
    .toLowerCase()
    .replaceAll('’', "'")
    .replace(/[^a-z']/g, '');
  const entry =
    EXTRA_PRONUNCIATIONS.get(spelling) ??
    lookUp(spelling, lines) ??
    lookUp(spelling.replaceAll("'", ''), lines);

  // A few entries end in a remark.
  return entry?.replace(/\s*#.*/, '').split(' ') ?? [];
}

export const isVowelPhoneme = (phoneme: string) => /\d$/.test(phoneme);

export function spokenWordsOf(line: string): string[] {
  return line.match(/\p{L}[\p{L}\p{M}'’]*/gu) ?? [];
}
