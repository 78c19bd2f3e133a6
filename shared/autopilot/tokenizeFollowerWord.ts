/** The words of a song, as the relay compares them. They keep their apostrophes. */
export function tokenizeFollowerWord(text: string): string[] {
  return text
    .toLowerCase()
    .replace(/[^a-z' ]/g, ' ')
    .split(' ')
    .filter((token) => token && token !== "'");
}
