/*
 * Takes the slides whose verse text is omitted, fetches their passages again and writes the text
 * back into the timeline. Slides are marked pending first, then fetched, and once all fetches have
 * settled the results are applied in one go outside the undo history. The result at an index
 * belongs to the omitted slide at that index, and null stands for a slide that got no text.
 */
import { REFRESH_SOURCE_MAX_AGE_MS, scriptureFetchedMetadata } from '@shared/bible/fetchDate';
import type { SlideV3 } from '@shared/timeline/slide';
import { isTextOmitted } from '@shared/timeline/slideKinds';
import pLimit from 'p-limit';
import { bibleTextService, type VerseRecord } from '@/services/bible/bibleTextService';
import { joinVerseTexts } from '@/services/bible/verseText';
import { runWithoutTimelineHistory } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

const FETCHES_AT_ONCE = 3;

const logger = createRendererLogger('rehydrateScripture');

/** Fetches the licensed verse text that a service from the cloud came without. */
export async function rehydrateScripture(): Promise<void> {
  const { slides, setRehydrationPending } = useUnifiedStore.getState().timeline;
  const omitted = [...slides.values()].filter(isTextOmitted);
  // Without omitted slides, neither the pending marks nor the history are touched.
  if (omitted.length === 0) return;

  setRehydrationPending(omitted.map(({ id }) => id));
  const limit = pLimit(FETCHES_AT_ONCE);
  const texts = await Promise.all(omitted.map((slide) => limit(() => fetchText(slide))));

  // The operator did not make these changes, and an undo must lead to the service before this one.
  runWithoutTimelineHistory(() => {
    // Fetched anew, since the state read at the start may be outdated after the wait.
    const { applyRehydratedText, resolveRehydration } = useUnifiedStore.getState().timeline;
    for (const [index, { id }] of omitted.entries()) {
      const text = texts[index];
      if (text) applyRehydratedText(id, text);
      // Settles the slide in either case, so a failed fetch doesn't leave it pending.
      resolveRehydration(id, Boolean(text));
    }
  });

  const failed = texts.filter((text) => !text).length;
  if (failed > 0) {
    logger.warn('Some slides could not get their verse text back', { failed, attempted: omitted.length });
  }
}

async function fetchText(slide: SlideV3): Promise<Partial<SlideV3> | null> {
  const reference = slide.ref?.trim();
  const translation = slide.version?.trim();
  // A slide without a reference or a translation can't be looked up and counts as failed.
  if (!reference || !translation) return null;

  const result = await bibleTextService.fetchPassageVerses(reference, {
    translation,
    maxAgeMs: REFRESH_SOURCE_MAX_AGE_MS,
  });
  return result.ok ? withText(slide, result.verse) : null;
}

function withText(slide: SlideV3, verses: readonly VerseRecord[]): Partial<SlideV3> | null {
  const content = joinVerseTexts(verses);
  if (!content) return null;

  const { payload, metadata, version, translationSource } = slide;
  // The first verse stands for the whole passage; the default keeps an empty list from throwing.
  const [{ fumsToken, fetchedAt } = {}] = verses;
  // A field keeps its own text if it has one. An empty 'passage-address' field gets the slide's
  // reference, and other empty fields get the joined verses.
  return {
    content,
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
