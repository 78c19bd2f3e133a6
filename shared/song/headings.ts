import { type ParsedSectionLabel, parseSectionLabel } from './sectionLabels';

/** What songs in other languages call their sections, without the accents. */
const FOREIGN_NAMES = new Map([
  ['verso', 'verse'],
  ['estrofa', 'verse'],
  ['estrofe', 'verse'],
  ['couplet', 'verse'],
  ['strophe', 'verse'],
  ['vers', 'verse'],
  ['coro', 'chorus'],
  ['refrao', 'chorus'],
  ['refrein', 'chorus'],
  ['pre-coro', 'pre-chorus'],
  ['puente', 'bridge'],
  ['ponte', 'bridge'],
  ['pont', 'bridge'],
  ['brucke', 'bridge'],
]);

/** Reads the heading of a section as it stands above the words, in the language of the song. */
export function parseHeading(line: string): ParsedSectionLabel {
  const plain = line.normalize('NFD').replace(/\p{M}/gu, '').trim().toLowerCase();
  return parseSectionLabel(plain.replace(/^[a-z-]+/, (name) => FOREIGN_NAMES.get(name) ?? name));
}

/** Names of parts that have no section type. */
const OTHER_HEADING =
  /^(?:interlude|post[- ]?chorus|misc|rap|channel|breakdown|coda|hook|spoken|pre[- ]?bridge)\s*\d*$/i;

export const isOtherHeading = (line: string) => OTHER_HEADING.test(line.trim());
