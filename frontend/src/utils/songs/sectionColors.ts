/*
 * Maps a section to a CSS variable reference, so the colour itself is left to the stylesheet. The
 * Record type makes a new section type fail to compile until it has a variable here.
 */
import type { SectionType } from '@shared/song/sections';

const sectionColorVars: Record<SectionType, string> = {
  verse: '--color-section-verse',
  chorus: '--color-section-chorus',
  'pre-chorus': '--color-section-pre-chorus',
  bridge: '--color-section-bridge',
  intro: '--color-section-intro',
  tag: '--color-section-tag',
  ending: '--color-section-ending',
  instrumental: '--color-section-instrumental',
  vamp: '--color-section-vamp',
  turnaround: '--color-section-turnaround',
  outro: '--color-section-outro',
};

/** A CSS colour that carries white text; neutral grey without a section. */
export function sectionColor(section: SectionType | undefined): string {
  // A section that the map does not know also falls back to the neutral variable.
  return `var(${(section && sectionColorVars[section]) || '--color-section-none'})`;
}
