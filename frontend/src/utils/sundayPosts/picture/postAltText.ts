const ENDS_SENTENCE = /[.!?…]["'”’)]*$/;

/** Says a picture's words to those who cannot see it. */
export function buildPostAltText({
  words,
  reference = '',
  points = [],
}: {
  words: string;
  reference?: string;
  points?: readonly string[];
}): string {
  return [words, ...points, reference]
    .map((text) => text.replace(/\s+/g, ' ').trim())
    .filter(Boolean)
    .map((text) => (ENDS_SENTENCE.test(text) ? text : `${text}.`))
    .join(' ');
}
