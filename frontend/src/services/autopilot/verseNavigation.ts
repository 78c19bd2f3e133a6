import type { LiveSlide } from '@shared/frames/liveSlide';

const PLACE = /^\s*(\S.*?)\s+([1-9]\d*):([1-9]\d*)/;

/** Has whoever listens for verses go on from the one that has just gone live. */
export function recordVerseNavigation({ ref = '' }: Pick<LiveSlide, 'ref'>): void {
  const [, book, chapter, verse] = PLACE.exec(ref) ?? [];
  // The screens are not to suffer from it.
  if (book) window.aiAPI.recordNavigation(book, Number(chapter), Number(verse)).catch(() => {});
}
