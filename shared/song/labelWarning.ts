import { formatSectionLabel } from './sectionLabels';
import type { LyricSlide } from './song';

const MIN_LABEL_NAMES = 3;
const MIN_LABELED_SHARE = 0.5;
const OVER_LABELED_MAX_NUMBERS = 6;

/** Whether the labels tell enough of a song's structure for it to be followed by ear. */
export function isSongLabeledEnough(slides: readonly LyricSlide[]): boolean {
  const lyricSlides = slides.filter(
    (slide) => slide.section !== 'instrumental' && slide.lines.some((line) => line.trim()),
  );
  if (lyricSlides.length === 0) return true;

  const names = lyricSlides.map(labelNameOf).filter(Boolean);
  return (
    new Set(names).size >= MIN_LABEL_NAMES &&
    names.length / lyricSlides.length >= MIN_LABELED_SHARE &&
    !isOverLabeled(lyricSlides)
  );
}

/** Smart Split silences the warning for good: it is the one action the warning points to. */
export function needsLabelWarning(slides: readonly LyricSlide[], smartSplitApplied?: boolean): boolean {
  return !smartSplitApplied && !isSongLabeledEnough(slides);
}

function labelNameOf({ section, sectionNumber, customLabel = '' }: LyricSlide): string {
  return (formatSectionLabel(section, sectionNumber) || customLabel.trim()).toLowerCase();
}

/** "Verse 1" to "Verse 11" on one slide each numbers the slides, not the verses. */
function isOverLabeled(slides: readonly LyricSlide[]): boolean {
  const numbered = slides.filter((slide) => slide.section && slide.sectionNumber !== undefined);

  return [...Map.groupBy(numbered, (slide) => slide.section).values()].some((ofType) => {
    const numbers = [...Map.groupBy(ofType, (slide) => slide.sectionNumber).values()];
    const usedOnce = numbers.filter((withNumber) => withNumber.length === 1);
    return numbers.length > OVER_LABELED_MAX_NUMBERS && usedOnce.length * 2 >= numbers.length;
  });
}
