import { asTyped } from '../../utils/asTyped';
import { runsOf } from '../../utils/collections/runsOf';
import { hasText, trimEdgeBlanks } from '../blankEdges';
import { isOtherHeading, parseHeading } from '../headings';
import { buildSectionTag, formatSectionLabel, parseSectionTag } from '../sectionLabels';
import type { SectionType } from '../sections';
import { isTagLine, sectionOfTag } from './lyricBlock';

/** Nobody sings the names of the others. */
const MAY_BE_SUNG = new Set<SectionType>(['ending', 'tag']);

const HAS_WORD = /[a-z]{3}/i;
const SHORT_VERSE = /^v\d:?$/i;
const WORDS_AFTER_HEADING = /^([^:]{3,20}): *(\S.*)$/;
const STANZA_NUMBER = /^\s*(\d{1,2})(?:[.)]|(?=\s|$))/;

/**
 * Lyrics from elsewhere name their sections as "VERSE 1:", "(Chorus)" or "2.". Gives each such line the form of a tag,
 * and each tag the blank line by which it starts a section. `isNamed` tells that the text stands in a section already.
 */
export function tagTypedHeadings(text: string, isNamed = false): string {
  const lines = tagStanzaNumbers(asTyped(text).split('\n').flatMap(partFromHeading));
  const isShort = lines.some((line) => SHORT_VERSE.test(line.trim()));

  const tagged = lines.flatMap((line, row) => {
    const isFirst = !hasText(lines[row - 1] ?? '');
    // "C" and "B7" are chords, unless they stand where the same song has "V1".
    if (!HAS_WORD.test(line) && !(isShort && isFirst)) return [line];

    const toSection = (tag: string) => (isFirst ? [tag] : ['', tag]);
    if (parseSectionTag(line)) return toSection(line);
    const name = withoutAside(line);
    const { section, sectionNumber } = parseHeading(name);
    if (!section) return isFirst && isOtherHeading(name) ? [`[${name}]`] : [line];

    const isPlain = /\d|:\s*$/.test(line) || !MAY_BE_SUNG.has(section);
    if (!isPlain && !(isFirst && hasText(lines[row + 1] ?? ''))) return [line];
    return toSection(buildSectionTag(section, sectionNumber));
  });
  return writeOutNamedSections(isNamed ? tagged : tagUnnamedVerses(tagged)).join('\n');
}

/** "Verse 1: Amazing grace" is two lines. In a litany, "C: And also with you" is one. */
function partFromHeading(line: string): string[] {
  const [, heading = '', words = ''] = WORDS_AFTER_HEADING.exec(line.trim()) ?? [];
  const { section } = parseHeading(heading);
  return section && !MAY_BE_SUNG.has(section) && HAS_WORD.test(heading) ? [heading, words] : [line];
}

/** A heading may say how often it is sung, and by whom: "(Repeat Chorus)", "Chorus (2x)", "[Chorus: Ann & Ben]". */
const withoutAside = (line: string) =>
  line
    .trim()
    .replace(/^\((.*)\)$/, '$1')
    .replace(/^\[([^\]:]+)[^\]]*\]/, '$1')
    .replace(/\s*(?:\([^()]*\))?:?$/, '')
    .replace(/^repeat\s+/i, '');

/** Hymns number their verses. Without a tag they would go on with the chorus above them. */
function tagStanzaNumbers(lines: readonly string[]): string[] {
  const isBare = (line: string) => !hasText(line.replace(STANZA_NUMBER, ''));
  const numberAt = (line: string, row: number) => {
    const isFirst = !hasText(lines[row - 1] ?? '');
    const hasWords = !isBare(line) || hasText(lines[row + 1] ?? '');
    return isFirst && hasWords ? STANZA_NUMBER.exec(line)?.[1] : undefined;
  };
  const numbers = lines.flatMap((line, row) => numberAt(line, row) ?? []);
  const countsUp = numbers.length > 1 && numbers.every((number, at) => Number(number) === at + 1);
  if (!countsUp) return [...lines];

  return lines.flatMap((line, row) => {
    const number = numberAt(line, row);
    if (!number) return [line];

    const tag = buildSectionTag('verse', Number(number));
    return isBare(line) ? [tag] : [tag, line];
  });
}

/** Many songs name their chorus and no verse. A stanza below the chorus would then be sung with it again. */
function tagUnnamedVerses(lines: readonly string[]): readonly string[] {
  const runs = runsOf(lines, hasText);
  const stanzas = runs.filter(({ key: isStanza }) => isStanza).map(({ items }) => items);
  const above = stanzas[stanzas.findIndex(([first = '']) => isTagLine(first)) - 1] ?? [];
  const types = new Set(lines.map((line) => parseSectionTag(line)?.type));
  if (above.length < 2 || !types.has('chorus') || types.has('verse')) return lines;

  const named = new Set<string>();
  let awaitsWords = false;
  return runs.flatMap(({ key: isStanza, items }) => {
    const [first = ''] = items;
    if (!isStanza) return items;
    if (isTagLine(first)) {
      const { type = 'instrumental' } = parseSectionTag(first) ?? {};
      awaitsWords = items.length === 1 && type !== 'instrumental' && !named.has(first);
      named.add(first);
      return items;
    }
    const isVerse = !awaitsWords && items.length > 1;
    awaitsWords = false;
    return isVerse ? [buildSectionTag('verse'), ...items] : items;
  });
}

/** A heading without words has the section of that name sung again. */
function writeOutNamedSections(lines: readonly string[]): string[] {
  const sections: string[][] = [];
  for (const [row, line] of lines.entries()) {
    const isTag = isTagLine(line) && !hasText(lines[row - 1] ?? '');
    const open = isTag ? undefined : sections.at(-1);
    if (open) open.push(line);
    else sections.push([line]);
  }

  const wordsBySection = new Map<string, string[]>();
  return sections.flatMap(([tag = '', ...rest]) => {
    const { section, sectionNumber } = sectionOfTag(tag);
    const name = formatSectionLabel(section, sectionNumber);
    const words = trimEdgeBlanks(rest);
    if (words.length === 0) return [tag, ...(wordsBySection.get(name) ?? []), ...rest];

    if (name && !wordsBySection.has(name)) wordsBySection.set(name, words);
    return [tag, ...rest];
  });
}
