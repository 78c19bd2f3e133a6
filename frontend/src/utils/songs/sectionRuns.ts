import { playedSlides, sectionKeyOf } from '@shared/song/lyricSlides';
import { formatSectionLabel } from '@shared/song/sectionLabels';
import { SECTION_SHORT_CODE, type SectionType } from '@shared/song/sections';
import type { LyricSlide } from '@shared/song/song';

export interface SectionRun {
  firstSlideId: string;
  section?: SectionType;
  letter: string;
  /** Empty for a run without a label. */
  name: string;
}

function runOf({ id, section, sectionNumber, customLabel = '' }: LyricSlide): SectionRun {
  const name = formatSectionLabel(section, sectionNumber) || customLabel.trim();
  const [initial = '?'] = name.toUpperCase();
  const letter = section ? `${SECTION_SHORT_CODE[section] ?? initial}${sectionNumber || ''}` : initial;

  return { firstSlideId: id, section, letter, name };
}

/** The order a song is sung in: one entry for each unbroken run of played slides with one label. */
export function sectionRunsOf(slides: readonly LyricSlide[]): SectionRun[] {
  const played = playedSlides(slides);
  const keys = played.map(sectionKeyOf);

  return played.filter((_, index) => index === 0 || keys[index] !== keys[index - 1]).map(runOf);
}
