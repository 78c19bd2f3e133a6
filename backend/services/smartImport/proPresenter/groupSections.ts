import { normalizeWords } from '@shared/import/normalizeText';
import { parseSectionLabel } from '@shared/song/sectionLabels';
import { carryLabelsForward, type LabelledSlide } from '../rules/labelledSlides';

/** What ProPresenter calls a group until someone names it, in each of its languages and a few more. */
const DEFAULT_NAMES = new Set(
  'untitled group gruppe grupo groupe gruppo groep grupp ryhmä grupa skupina csoport grup группа група ομάδα nhóm กลุ่ม 그룹 グループ 组 組 群组 群組 分组'.split(
    ' ',
  ),
);
const MEDIA_FILE_EXTENSION_RE = /\.(mp4|mov|m4v|jpe?g|png|gif|heic|webp|mp3|wav|pro)$/i;

/** Labels one group's slides: by the group's name when it is a real one, and otherwise by their own. */
export function resolveGroupSections(
  rawGroupLabel: string | undefined,
  rawSlides: readonly LabelledSlide[],
): LabelledSlide[] {
  const slides = rawSlides.filter(({ lines }) => lines.length > 0);
  const groupLabel = sanitizeCandidateLabel(
    rawGroupLabel ?? '',
    slides.flatMap(({ lines }) => lines),
  );

  return carryLabelsForward(
    slides.map(({ label, lines }) => ({ label: groupLabel || sanitizeCandidateLabel(label, lines), lines })),
  );
}

function sanitizeCandidateLabel(rawLabel: string, lyricLines: string[]): string {
  const label = rawLabel.trim();
  return parseSectionLabel(label).section || !isAutoFilledLabel(label, lyricLines) ? label : '';
}

/** ProPresenter names an unnamed group or slide after its first words, or after its background's file. */
function isAutoFilledLabel(label: string, lyricLines: string[]): boolean {
  const words = normalizeWords(label);
  if (words === '' || DEFAULT_NAMES.has(words.replace(/ ?\d+$/, '')) || MEDIA_FILE_EXTENSION_RE.test(label))
    return true;
  return lyricLines.some((line) => normalizeWords(line).startsWith(words));
}
