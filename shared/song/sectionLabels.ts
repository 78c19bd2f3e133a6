import { SECTION_LABELS, type SectionType } from './sections';

export interface ParsedSectionLabel {
  section?: SectionType;
  sectionNumber?: number;
}

export interface SectionTag {
  type: SectionType;
  number?: number;
}

const SECTION_TYPE_MAP = new Map<string, SectionType>([
  ['verse', 'verse'],
  ['stanza', 'verse'],
  ['chorus', 'chorus'],
  ['refrain', 'chorus'],
  ['pre-chorus', 'pre-chorus'],
  ['prechorus', 'pre-chorus'],
  ['bridge', 'bridge'],
  ['intro', 'intro'],
  ['ending', 'ending'],
  ['end', 'ending'],
  ['outro', 'outro'],
  ['tag', 'tag'],
  ['instrumental', 'instrumental'],
  ['blank', 'instrumental'],
  ['vamp', 'vamp'],
  ['turnaround', 'turnaround'],
]);

// There is no "i": Intro and Instrumental would both claim it.
const SECTION_SHORTHAND_MAP = new Map<string, SectionType>([
  ['v', 'verse'],
  ['c', 'chorus'],
  ['b', 'bridge'],
  ['t', 'tag'],
  ['pc', 'pre-chorus'],
]);

/** What may surround a name without changing it. Each is removed once, in this order. */
const DECORATIONS = [
  /:$/,
  /\(\s*x\s*\d+\s*\)$/,
  /x\s*\d+$/,
  /\d+\s*x$/,
  /\(\s*final\s*\)$/,
  /^(?:final|last)\s+/,
];

/** The trailing letter of the first two forms is a part suffix ("Verse 1B"), which is dropped. */
const LABEL_FORMS = [
  { pattern: /^([a-z]+(?:-[a-z]+)?)\s*(\d*)[a-z]?$/, names: SECTION_TYPE_MAP },
  { pattern: /^([a-z]+\s+[a-z]+)\s*(\d*)[a-z]?$/, names: SECTION_TYPE_MAP },
  { pattern: /^([a-z]+)(\d*)$/, names: SECTION_SHORTHAND_MAP },
];

export const SECTION_TAG_REGEX = /^\[([^\]]+)\]$/;

/** Reads a section name as people write it. The result is empty when the text names no known section. */
export function parseSectionLabel(label: string | null | undefined): ParsedSectionLabel {
  const text = DECORATIONS.reduce(
    (rest, decoration) => rest.replace(decoration, '').trim(),
    (label ?? '').trim().toLowerCase(),
  );

  for (const { pattern, names } of LABEL_FORMS) {
    const [, name = '', digits] = pattern.exec(text) ?? [];
    const section = names.get(name.replace(/\s+/, '-'));
    if (!section) continue;

    const sectionNumber = Number(digits);
    return digits && Number.isSafeInteger(sectionNumber) ? { section, sectionNumber } : { section };
  }
  return {};
}

export function formatSectionLabel(section: SectionType | undefined, sectionNumber?: number): string {
  if (!section) return '';

  // A newer build may have stored a type that this one has no label for.
  const label = SECTION_LABELS[section] ?? section;
  return sectionNumber ? `${label} ${sectionNumber}` : label;
}

export function parseSectionTag(line: string): SectionTag | undefined {
  const { section, sectionNumber } = parseSectionLabel(SECTION_TAG_REGEX.exec(line.trim())?.[1]);
  if (!section) return undefined;
  return sectionNumber === undefined ? { type: section } : { type: section, number: sectionNumber };
}

export function buildSectionTag(section: SectionType, sectionNumber?: number): string {
  return `[${formatSectionLabel(section, sectionNumber)}]`;
}

/** The one spelling of a section's name ("v2" is "Verse 2"), or null when it names no known section. */
export function normalizeSectionLabel(label: string | null | undefined): string | null {
  const { section, sectionNumber } = parseSectionLabel(label);
  return formatSectionLabel(section, sectionNumber) || null;
}
