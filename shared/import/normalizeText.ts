/** The words of a text without case or punctuation, in any alphabet. */
export function normalizeWords(text: string): string {
  return text
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}\s]/gu, '')
    .replace(/\s+/g, ' ')
    .trim();
}

/** A title reduced to its letters and digits. Accents go too, since people type them as they please. */
export function normalizeTitle(title: string): string {
  const unaccented = title.normalize('NFD').replace(/[\u0300-\u036f]/g, '');
  return normalizeWords(unaccented).replaceAll(' ', '');
}
