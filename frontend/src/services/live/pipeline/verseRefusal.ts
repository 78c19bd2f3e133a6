/*
 * Decides whether a slide must be kept off the screens because its words cannot be had, and gives
 * the reason. The refusal is returned on every try, while the log entry and the window event are
 * held back for a while after the last announcement of the same sort.
 */
import type { LiveSlide } from '@shared/frames/liveSlide';
import { lacksWords } from '@shared/timeline/slideKinds';
import { isVerseTranslationUnavailable, needsNetworkWhileOffline } from '@/services/bible/verseAvailability';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { createRendererLogger } from '@/utils/logger';

const QUIET_MS = 3000;

/** Each is announced as a window event, which the workspace turns into a notice. */
export const VERSE_REFUSALS = {
  translation: { event: 'kesrin:translation-unavailable', reason: 'Verse blocked: translation unavailable' },
  offline: { event: 'kesrin:offline-block', reason: 'Verse blocked: offline' },
  words: { event: 'kesrin:words-missing', reason: 'Slide blocked: its words are missing' },
} as const;

type Refusal = (typeof VERSE_REFUSALS)[keyof typeof VERSE_REFUSALS];

const logger = createRendererLogger('Presenter');

/**
 * Holds the shared constants themselves, so the quiet time applies to a sort of refusal and not to
 * a single verse.
 */
const recentlyAnnounced = new Set<Refusal>();

/**
 * The first match wins, so a slide that also lacks its words is reported for its translation or
 * the connection first.
 */
function refusalOf(slide: LiveSlide): Refusal | null {
  const { kind, version, translationSource: source, content: text } = slide;
  if (isVerseTranslationUnavailable({ kind, version, source, text })) return VERSE_REFUSALS.translation;
  if (needsNetworkWhileOffline({ kind, source, text }, useOnlineStatusStore.getState().isOnline))
    return VERSE_REFUSALS.offline;
  return lacksWords(slide) ? VERSE_REFUSALS.words : null;
}

/** Why a verse cannot be shown, or null when it can. A loop comes by again and again, and tells nobody. */
export function refuseUnavailableVerse(
  slide: LiveSlide,
  slideId: string,
  { isByItself }: { isByItself: boolean },
): string | null {
  const refusal = refusalOf(slide);
  if (!refusal) return null;

  if (!isByItself && !recentlyAnnounced.has(refusal)) {
    recentlyAnnounced.add(refusal);
    // Later tries do not extend the quiet time: after an announcement at 0 ms, a try at 2000 ms is
    // silent and one at 3500 ms is announced again.
    setTimeout(() => recentlyAnnounced.delete(refusal), QUIET_MS);

    logger.warn(refusal.reason, { slideId, version: slide.version });
    window.dispatchEvent(new Event(refusal.event));
  }
  return refusal.reason;
}
