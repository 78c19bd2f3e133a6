import { collapseWhitespace, splitIntoLines } from '../formats/stripRtf';

/** Those that OpenLP comes with. A church can add its own, which we know by their closing tags. */
const FORMATTING_TAGS = 'r b bl y g pk o pp w su sb p st it u br'.split(' ');
const TAG = /\{(\/?)([\p{L}\p{N}_-]+)\}/gu;

const BRACKET = /\[=?([^[\]\n]{1,40})\]/g;
const CHORD = (() => {
  const note = '(?:[a-h](?:is|es|s)?|do|re|mi|fa|sol|la|si)[#b♯♭]?';
  const quality = '(?:maj|min|m[ai]?|dim|aug|sus|add|[\\d+°ø()#b♯♭])*';
  return new RegExp(`^(?:n\\.?c\\.?|${note}${quality}(?:/${note})?)$`, 'i');
})();
const UNMISTAKABLE_CHORD = /\b[A-H]b?m?\b|[\d#♯♭/]/;

/** Takes the chords and formatting of one song out of its texts. Answers their lines, without those left empty. */
export function createMarkupStripper(song: string): (text: string) => string[] {
  const closingTags = [...song.matchAll(TAG)].filter(([, slash]) => slash).map(([, , name = '']) => name);
  const tagNames = new Set([...FORMATTING_TAGS, ...closingTags]);
  const bracketed = new Set([...song.matchAll(BRACKET)].map(([, content = '']) => content));

  // "[la]" and "[Es]" are words as well as chords, so they count as chords only in a song that has others.
  const chordShaped = [...bracketed].filter(isChordShaped);
  const hasChords = chordShaped.length > 1 || chordShaped.some((chord) => UNMISTAKABLE_CHORD.test(chord));
  const chords = new Set(hasChords ? chordShaped : []);

  const stripLine = (line: string) =>
    line
      .replace(TAG, (tag, _, name: string) => (tagNames.has(name) ? '' : tag))
      .replace(BRACKET, (bracket, content: string) => (chords.has(content) ? '' : bracket));

  return (text) =>
    splitIntoLines(text.replaceAll('{br}', '\n')).flatMap((line) => {
      const words = stripLine(line);
      if (words === line) return line;
      return /[\p{L}\p{N}]/u.test(words) ? collapseWhitespace(words) : [];
    });
}

function isChordShaped(content: string): boolean {
  // Where notes are called by syllables, they bear accents: "Ré", "Lá".
  const plain = content.normalize('NFD').replace(/\p{M}/gu, '');
  const names = plain.split(/[\s|,–-]+/).filter(Boolean);
  return names.length > 0 && names.every((name) => CHORD.test(name));
}
