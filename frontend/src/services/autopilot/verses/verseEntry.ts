import { getEffectivePresetId } from '@/stores/presets/effectivePreset';
import type { HeardReference, VerseEntry } from '@/utils/autopilot/verses/verseHistory';
import type { ReferenceMatch } from '@/utils/timeline/findSlideForReference';
import type { VerseWords } from './verseWords';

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
  return {
    ...heard,
    kind: 'verse',
    text: words.text,
    timestamp: heardAt,
    mentions: [heardAt],
    version: words.version,
    translationSource: words.translationSource,
    presetId: slide?.presetId ?? getEffectivePresetId('scripture'),
    slide: slide ? { key: slide.navigationKey, id: slide.slideId } : undefined,
  };
}
