// Kept, since making one takes longer than most of what is drawn with it.
const NUMBERS = new Intl.NumberFormat('en-US');

/** "1 song", "1,200 songs". */
export function countOf(count: number, noun: string, plural = `${noun}s`): string {
  return `${NUMBERS.format(count)} ${count === 1 ? noun : plural}`;
}
