/**
 * Gives the recognised song sections a display name and a short code. The section type is drawn
 * from the label keys, so a new label does not compile until it has a short code too.
 */
export const SECTION_LABELS = {
  verse: 'Verse',
  chorus: 'Chorus',
  'pre-chorus': 'Pre-Chorus',
  bridge: 'Bridge',
  intro: 'Intro',
  tag: 'Tag',
  ending: 'Ending',
  instrumental: 'Instrumental',
  vamp: 'Vamp',
  turnaround: 'Turnaround',
  outro: 'Outro',
} as const;

export type SectionType = keyof typeof SECTION_LABELS;

export const SECTION_SHORT_CODE: Record<SectionType, string> = {
  verse: 'V',
  chorus: 'C',
  'pre-chorus': 'P',
  bridge: 'B',
  intro: 'I',
  tag: 'T',
  ending: 'E',
  instrumental: '\u266A',
  vamp: 'Vp',
  turnaround: 'Tn',
  outro: 'O',
};
