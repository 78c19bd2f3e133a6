import { asTyped } from '../../utils/asTyped';
import { hasText } from '../blankEdges';
import { buildSectionTag, parseSectionLabel, parseSectionTag } from '../sectionLabels';
import type { SectionType } from '../sections';

/** Nobody sings these names. Others, as "End" or "Tag", may be words of the song. */
const NEVER_SUNG = new Set<SectionType>(['verse', 'chorus', 'pre-chorus', 'bridge']);

/**
 * Lyrics from elsewhere name their sections as "VERSE 1:" or "Chorus x2". Gives each such line the form of a tag,
 * and each tag the blank line by which it starts a section.
 */
export function tagTypedHeadings(text: string): string {
  const lines = asTyped(text).split('\n');

  return lines
    .flatMap((line, row) => {
      // "C" and "B7" are chords.
      if (!/[a-z]{3}/i.test(line)) return [line];

      const isFirst = !hasText(lines[row - 1] ?? '');
      const toSection = (tag: string) => (isFirst ? [tag] : ['', tag]);
      if (parseSectionTag(line)) return toSection(line);
      const { section, sectionNumber } = parseSectionLabel(line);
      if (!section) return [line];

      const isPlain = /\d|:\s*$/.test(line) || NEVER_SUNG.has(section);
      if (!isPlain && !(isFirst && hasText(lines[row + 1] ?? ''))) return [line];
      return toSection(buildSectionTag(section, sectionNumber));
    })
    .join('\n');
}
