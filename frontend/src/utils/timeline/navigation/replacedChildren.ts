/*
 * Finds the counterpart of a position after a group has exchanged all its children, by comparing
 * the records from before and after. The two sides of a gap are resolved apart and then joined
 * again. For a child key, the live slide wins if it is among the new children, then a slide with
 * the same words, then whatever stands at the old position.
 */
import type { Slides } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { childKey, makeGapKey, type NavigationKey, parseChildKey, parseGapKey } from './keys';

export type TimelineRecords = Pick<TimelineV3, 'slides' | 'groups'>;

/**
 * Keeps the operator's place when all the children of a group were replaced, as when a song changes
 * version. Null means that nothing was replaced, and the ordinary rebase applies.
 */
export function keyAfterChildrenReplaced(
  key: NavigationKey | null,
  previous: TimelineRecords,
  current: TimelineRecords,
  liveSlideId: string | null,
): NavigationKey | null {
  const resolve = (side: NavigationKey | null) =>
    side && childKeyAfterReplace(side, previous, current, liveSlideId);

  const gap = key ? parseGapKey(key) : null;
  if (!gap) return resolve(key);

  const before = resolve(gap.beforeKey);
  const after = resolve(gap.afterKey);
  // With one side resolved, the other keeps its old key below. With neither, the whole gap is left
  // to the ordinary rebase.
  if (!before && !after) return null;

  // A side that resolves to the live slide ends the gap: the operator then stands on that slide.
  const live = [before, after].find((side) => side && parseChildKey(side)?.childId === liveSlideId);
  return live ?? makeGapKey(before ?? gap.beforeKey, after ?? gap.afterKey);
}

function childKeyAfterReplace(
  key: NavigationKey,
  previous: TimelineRecords,
  current: TimelineRecords,
  liveSlideId: string | null,
): NavigationKey | null {
  const address = parseChildKey(key);
  if (!address) return null;

  const oldIds = previous.groups.get(address.groupId)?.childIds ?? [];
  const newIds = current.groups.get(address.groupId)?.childIds ?? [];
  const position = oldIds.indexOf(address.childId);
  // One surviving id is enough to make the change partial. The position is -1 when the earlier
  // group is unknown or did not hold this child.
  if (position < 0 || oldIds.some((id) => newIds.includes(id))) return null;

  const childId =
    newIds.find((id) => id === liveSlideId) ??
    pickReplacementChild(previous.slides.get(address.childId), position, newIds, current.slides);
  return childId ? childKey(address.groupId, childId) : null;
}

/** The same words, under the same label if possible, nearest to where they were. */
function pickReplacementChild(
  oldSlide: SlideV3 | undefined,
  oldPosition: number,
  newIds: readonly string[],
  slides: Slides,
): string | undefined {
  // Position 4 among three new children is clamped to index 2. An emptied group gives index -1 and
  // so undefined, which ends as a null key.
  const fallback = newIds[Math.min(oldPosition, newIds.length - 1)];
  if (!oldSlide) return fallback;

  const words = slideWordsFingerprint(oldSlide);
  // Sorting comes before the filter because the distance is dropped there. The sort is stable, so
  // of two equally near slides the earlier stays first.
  const sameWords = newIds
    .map((id, position) => ({ slide: slides.get(id), distance: Math.abs(position - oldPosition) }))
    .sort((a, b) => a.distance - b.distance)
    .flatMap(({ slide }) => (slide && slideWordsFingerprint(slide) === words ? [slide] : []));

  // Two slides without a label also count as having the same one.
  const sameLabel = sameWords.find((slide) => sectionLabelOf(slide) === sectionLabelOf(oldSlide));
  return (sameLabel ?? sameWords[0])?.id ?? fallback;
}

function slideWordsFingerprint(slide: SlideV3): string {
  // Case, spacing and blank lines do not count, but line breaks between words do. The kind goes in
  // front, so equal words on slides of different kinds do not match.
  const words = (slide.content ?? slide.title ?? '')
    .split('\n')
    .map((line) => line.replace(/\s+/g, ' ').trim().toLowerCase())
    .filter(Boolean);
  return [slide.kind, ...words].join('\n');
}

function sectionLabelOf(slide: SlideV3): string | undefined {
  return slide.metadata?.sectionLabel || undefined;
}
