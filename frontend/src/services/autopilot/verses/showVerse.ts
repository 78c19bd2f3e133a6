import { autoPresent, presentTimelineSlide } from '@/services/live/autoPresent';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import { getEffectivePresetId } from '@/stores/presets/effectivePreset';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { VerseEntry, VerseWords } from '@/utils/autopilot/verses/verseHistory';
import { isOnlyMentioned } from './isOnlyMentioned';

let latestTurn = 0;

/**
 * For a verse whose words must be fetched before it can go to the screens. The answer tells whether it still may: no
 * later verse has come, the operator has picked nothing else, and the screens show what they showed.
 */
export function takeScreenTurn(): () => boolean {
  latestTurn += 1;
  const turn = latestTurn;
  const { current, picked } = useUnifiedStore.getState().live;

  return () => {
    const { live } = useUnifiedStore.getState();
    return turn === latestTurn && live.current === current && live.picked === picked;
  };
}

/** For when AutoPilot has been turned off: no verse whose words are still on their way comes after that. */
export function endScreenTurns(): void {
  latestTurn += 1;
}

interface ShownVerse {
  /** Of its row in the history. */
  id: string;
  reference: string;
  words: VerseWords;
  slide?: VerseEntry['slide'];
}

/** Presents the verse's own slide when the service has one, and a new slide otherwise. */
export async function showVerse(
  { id, reference, words, slide }: ShownVerse,
  detection: Parameters<typeof autoPresent>[1],
): Promise<void> {
  const { timeline, live } = useUnifiedStore.getState();
  const ownSlide = slide && timeline.slides.get(slide.id);

  if (!ownSlide || ownSlide.id !== live.current?.id) {
    const presetId = getEffectivePresetId('scripture');
    await (slide && ownSlide
      ? presentTimelineSlide(slide.key, detection, { keepsPosition: isOnlyMentioned(ownSlide) })
      : autoPresent({ ...words, reference, presetId }, detection));
  }

  const shown = useUnifiedStore.getState().live.current;
  const isShown = shown && (shown.id === ownSlide?.id || shown.ref === reference);
  if (isShown) useHeardVersesStore.setState({ current: { id, reference, slide: shown } });
}
