const SCRIPTS =
  '\\p{sc=Han}\\p{sc=Hiragana}\\p{sc=Katakana}\\p{sc=Thai}\\p{sc=Lao}\\p{sc=Khmer}\\p{sc=Myanmar}';
const STRETCH = new RegExp(`[${SCRIPTS}][${SCRIPTS}\\p{M}ー]*`, 'gu');

/** These scripts put no spaces between their words. */
export const UNSPACED = new RegExp(`[${SCRIPTS}]`, 'u');

export const wordSegmenter = new Intl.Segmenter('en', { granularity: 'word' });

/** Puts spaces between the words of such scripts, and leaves all others as they are. */
export function spaceWords(text: string): string {
  if (!UNSPACED.test(text)) return text;

  return text.replace(STRETCH, (stretch) => {
    const words = Array.from(wordSegmenter.segment(stretch), ({ segment }) => segment);
    return ` ${words.join(' ')} `;
  });
}
