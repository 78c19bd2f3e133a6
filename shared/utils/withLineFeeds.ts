/** Text that was typed or pasted, whichever line breaks its program writes. PowerPoint has a vertical tab, Keynote U+2028. */
export function withLineFeeds(text: string): string {
  return text.replace(/\r\n|[\r\v\f\u0085\u2028\u2029]/g, '\n');
}
