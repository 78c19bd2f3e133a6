/*
 * Builds the history entry of a heard verse from its detection, its words and, where there is one,
 * its slide.
 */
import { getEffectivePresetId } from '@/stores/presets/effectivePreset';
import {
  creditedWords,
  type HeardReference,
  type VerseEntry,
  type VerseWords,
} from '@/utils/autopilot/verses/verseHistory';
import type { ReferenceMatch } from '@/utils/timeline/findSlideForReference';

interface Heard {
  id: string;
  reference: HeardReference;
  confidence: number;
  heardAt: number;
}

export function toVerseEntry(
  { heardAt, ...heard }: Heard,
  words: VerseWords,
  slide: ReferenceMatch | null = null,
): VerseEntry {
  // The detection is spread after the credited words, so its fields win where both have the same
  // name.
  return {
    ...creditedWords(words),
    ...heard,
    kind: 'verse',
    timestamp: heardAt,
    mentions: [heardAt],
    presetId: slide?.presetId ?? getEffectivePresetId('scripture'),
    slide: slide ? { key: slide.navigationKey, id: slide.slideId } : undefined,
  };
}
