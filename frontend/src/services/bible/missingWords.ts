import { REFRESH_SOURCE_MAX_AGE_MS, scriptureFetchedMetadata } from '@shared/bible/fetchDate';
import type { SlideV3 } from '@shared/timeline/slide';
import { isTextOmitted } from '@shared/timeline/slideKinds';
import pLimit from 'p-limit';
import { bibleTextService, type FetchError, type VerseRecord } from '@/services/bible/bibleTextService';
import { joinVerseTexts } from '@/services/bible/verseText';
import { useAccountStore } from '@/stores/account/accountStore';
import { useBibleStore } from '@/stores/bible/bibleStore';
import { runWithoutTimelineHistory } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { createRendererLogger } from '@/utils/logger';

const FETCHES_AT_ONCE = 3;
const RETRY_MS = 60_000;

const logger = createRendererLogger('missingWords');

const timeline = () => useUnifiedStore.getState().timeline;

/** Only a cited passage can be fetched: what was withheld otherwise stays on the computer that has it. */
export const canBeFetched = (slide: SlideV3) =>
  isTextOmitted(slide) && Boolean(slide.ref?.trim() && slide.version?.trim());

/**
 * A slide's words can be missing: licensed text never travels with a service or a deck, a fetch can fail, and sealed text
 * can't always be opened. This sees to all of them, one at a time, whenever something has changed that may help. Answers
 * its clean-up.
 */
export function fetchMissingWords(): () => void {
  let isRunning = false;
  let isStopped = false;
  let retryTimer: ReturnType<typeof setTimeout> | undefined;
  /** Since the last sign that more can be had: something went wrong that may pass by itself. */
  let mayPass = false;

  function waitingSlides(): SlideV3[] {
    const { slides, rehydration, isHydrating } = timeline();
    if (isHydrating || useUnifiedStore.getState().init.status !== 'ready') return [];
    return [...slides.values()].filter(
      (slide) => canBeFetched(slide) && !rehydration.failed.includes(slide.id),
    );
  }

  async function run(): Promise<void> {
    if (isRunning) return;
    isRunning = true;

    for (let slides = waitingSlides(); slides.length > 0 && !isStopped; slides = waitingSlides()) {
      timeline().setRehydrationPending(slides.map(({ id }) => id));
      const limit = pLimit(FETCHES_AT_ONCE);
      const errors = await Promise.all(slides.map((slide) => limit(() => bringWords(slide))));
      mayPass ||= errors.some((error) => error === 'network-error' || error === 'online-unavailable');
    }
    isRunning = false;

    const { failed } = timeline().rehydration;
    if (failed.length === 0 || isStopped) return;
    logger.throttle('failed', RETRY_MS, 'warn', 'Some slides still lack their words', {
      failed: failed.length,
    });
    clearTimeout(retryTimer);
    if (mayPass) retryTimer = setTimeout(tryAgain, RETRY_MS);
  }

  /** Something has changed that may let those come which could not be had before. */
  function tryAgain(): void {
    mayPass = false;
    const { rehydration, resolveRehydration } = timeline();
    for (const id of rehydration.failed) resolveRehydration(id, true);
    void run();
  }

  const stopWatching = [
    useUnifiedStore.subscribe(
      (state) => state.timeline.slides,
      () => void run(),
    ),
    useUnifiedStore.subscribe(
      (state) => state.init.status,
      () => void run(),
    ),
    useOnlineStatusStore.subscribe(({ isOnline }, before) => {
      if (isOnline && !before.isOnline) tryAgain();
    }),
    useAccountStore.subscribe(({ sessionIdTokenSentToMain }, before) => {
      if (sessionIdTokenSentToMain && !before.sessionIdTokenSentToMain) tryAgain();
    }),
    useBibleStore.subscribe(({ translations }, before) => {
      if (translations !== before.translations) tryAgain();
    }),
  ];
  void run();

  return () => {
    isStopped = true;
    clearTimeout(retryTimer);
    for (const stop of stopWatching) stop();
  };
}

/** Answers why they did not come. */
async function bringWords(slide: SlideV3): Promise<FetchError['kind'] | null> {
  const result = await bibleTextService.fetchPassageVerses(slide.ref ?? '', {
    translation: slide.version,
    maxAgeMs: REFRESH_SOURCE_MAX_AGE_MS,
  });
  const words = result.ok ? wordsFor(slide, result.verse) : null;

  // The operator did not make this change, so no undo takes it back.
  runWithoutTimelineHistory(() => {
    const { applyRehydratedText, resolveRehydration } = timeline();
    if (words) applyRehydratedText(slide.id, words);
    resolveRehydration(slide.id, words !== null);
  });
  return result.ok ? null : result.error.kind;
}

/** What those verses bring the slide; null when they bring no words. */
export function wordsFor(slide: SlideV3, verses: readonly VerseRecord[]): Partial<SlideV3> | null {
  const content = joinVerseTexts(verses);
  const [first] = verses;
  if (!content || !first) return null;

  const { payload, metadata, version } = slide;
  const { fumsToken, fetchedAt, copyright } = first;
  // Whoever made the slide may have had this translation from elsewhere.
  const { source: translationSource } = first.translation;
  return {
    content,
    translationSource,
    copyright: copyright?.text ?? slide.copyright,
    payload: payload && {
      ...payload,
      fields: payload.fields.map(({ role, text }) => ({
        role,
        text: text || (role === 'passage-address' && slide.ref) || content,
      })),
      ...(fumsToken && { fumsToken }),
    },
    metadata: { ...metadata, ...scriptureFetchedMetadata(fetchedAt, version, translationSource) },
  };
}
