import type { VersePayload } from '@shared/autopilot/listening';
import type { LiveSlide } from '@shared/frames/liveSlide';
import { isScriptureKind } from '@shared/timeline/slideKinds';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { makeScriptureRef, parseSlideScriptureRef } from '@/utils/autopilot/scriptureRefs';

/** What was on the screens when the last passage was announced. Its beginning may have been held back for that. */
let liveBeforePassage: LiveSlide | null = null;

export function notePassageAnnounced(): void {
  liveBeforePassage = useUnifiedStore.getState().live.current;
}

/**
 * A passage that was announced moves on by the first words of its verses, also after another verse that was heard. Once
 * anything else is on the screens, they are said by chance: by a sermon that tells the story again, or in a song.
 */
export function isAskedFor({ verse_reference, pipeline_metadata }: VersePayload): boolean {
  const { current } = useUnifiedStore.getState().live;
  if (pipeline_metadata.model_used !== 'group-fingerprint') return true;
  if (!current || current === liveBeforePassage) return true;
  if (!isScriptureKind(current.kind)) return false;

  const shown = parseSlideScriptureRef(current.ref || current.subtitle);
  const heard = makeScriptureRef(verse_reference);
  const isSameChapter = shown !== null && shown.book === heard?.book && shown.chapter === heard.chapter;
  return isSameChapter || useHeardVersesStore.getState().current !== null;
}
