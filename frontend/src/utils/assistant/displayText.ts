// Bounded, since a reply of any size would otherwise take ages to search.
const MARK_UP: [sign: RegExp, text: string][] = [
  // Lines that only rule off or frame what they stand beside.
  [/^[ \t]{0,20}(?:`{3}.*|~{3}.*|[-*_](?:[ \t]*[-*_]){2,}|(?=[ \t:|]*-{3})[ \t:|-]+)(?:\n|$)/gm, ''],
  [/^#{1,6} +/gm, ''],
  [/^> ?/gm, ''],
  [/^([ \t]{0,20})[*+] +/gm, '$1• '],
  [/^\|[ \t]*(.*?)[ \t]*\|[ \t]*$/gm, '$1'],
  [/\[(https?:[^\]\s]{1,500})\]\(\1\)/g, '$1'],
  // There is nothing to click on, so the address must be there to be read.
  [/!?\[([^\]\n]{0,300})\]\((https?:[^)\s]{1,500})\)/g, '$1 ($2)'],
  [/(\*\*|__|~~)(?=\S)([^\n]{0,500}?\S)\1/g, '$2'],
  [/(?<![\w*])([*_])(?=\S)([^*_\n]{0,500}?[^\s*_])\1(?![\w*])/g, '$2'],
  [/`([^`\n]+)`/g, '$1'],
];

/** A reply without the signs with which it was marked up. It only ever shows as plain text. */
export function displayText(text: string): string {
  return MARK_UP.reduce((plain, [sign, replacement]) => plain.replace(sign, replacement), text);
}
