/*
 * Changes slides that are already in the timeline and keeps track of those still waiting for
 * omitted text. `laidOver` puts the changes over the stored slide and guards its identity and
 * place. A slide with a new design or returned text is merged with its cached preset and
 * committed, and then offered to the live view. The `rehydration` lists hold the waiting and the
 * failed ids, and an id leaves both through `without`.
 */
import type { SlideV3 } from '@shared/timeline/slide';
import { isTextOmitted } from '@shared/timeline/slideKinds';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { withPresetId } from '../admission';
import { mergeWithCachedPreset } from '../presetMerge';
import { representLiveSlideIfAmong } from '../representLiveSlide';
import { log, type TimelineContext, type TimelineFields } from '../timelineContext';

/**
 * `payload` is in both lists, so changing it counts as a change of design and as new text.
 */
const DESIGN_KEYS = ['presetId', 'layout', 'payload'] as const;
const REHYDRATION_TEXT_KEYS = ['content', 'payload'] as const;

export interface UpdateActions {
  /** A member given as `undefined` is removed. A change of design reaches the screens at once. */
  updateSlide(id: string, changes: Partial<SlideV3>): void;
  /** Saved, but no undo step. */
  setVideoLoop(id: string, loopVideo: boolean): void;
  setRehydrationPending(ids: readonly string[]): void;
  resolveRehydration(id: string, ok: boolean): void;
  /** Gives a slide its omitted text back, on the screens too. False when the slide is gone or has text by now. */
  applyRehydratedText(id: string, changes: Partial<SlideV3>): boolean;
}

export function reportPresetApplied(slide: SlideV3): void {
  emitTelemetry({ kind: 'preset.applied', v: 1, props: { contentType: slide.kind } });
}

export function createUpdateActions({
  get,
  current,
  patch,
  commit,
  isBlocked,
}: TimelineContext): UpdateActions {
  const withSlide = (slide: SlideV3) => new Map(current().slides).set(slide.id, slide);

  return {
    updateSlide(id, changes) {
      if (isBlocked('updateSlide')) return;

      const { slides, rehydration } = current();
      const old = slides.get(id);
      if (!old) {
        log.error(`updateSlide: Slide "${id}" not found`);
        return;
      }

      // `in` asks whether the key is there, not whether it has a value. `{ layout: undefined }`
      // therefore counts as a change of design, as it must, because it removes the layout.
      const changesDesign = DESIGN_KEYS.some((key) => key in changes);
      // Changes that are themselves marked as having their text omitted bring none, so the slide
      // goes on waiting.
      const bringsText = REHYDRATION_TEXT_KEYS.some((key) => key in changes) && !isTextOmitted(changes);
      const slide = laidOver(old, bringsText ? { ...changes, textOmitted: undefined } : changes);
      // The slide and the rehydration lists change in one commit, so a slide that has its text is
      // not still listed as waiting.
      commit({
        slides: withSlide(changesDesign ? mergeWithCachedPreset(slide) : slide),
        rehydration: bringsText ? without(rehydration, id) : rehydration,
      });

      if (slide.presetId !== old.presetId) reportPresetApplied(slide);
      if (changesDesign) representLiveSlideIfAmong(get, [id]);
    },

    setVideoLoop(id, loopVideo) {
      const slide = current().slides.get(id);
      // An unknown id is ignored without a log entry.
      if (slide) patch({ slides: withSlide({ ...slide, loopVideo }) });
    },

    // The given ids replace the pending list and do not add to it. An id that is tried again
    // leaves the failed list: with failed [a, b], the ids [b, c] give pending [b, c] and failed
    // [a].
    setRehydrationPending: (ids) =>
      patch(({ rehydration }) => ({
        rehydration: { pending: [...ids], failed: rehydration.failed.filter((id) => !ids.includes(id)) },
      })),

    resolveRehydration: (id, ok) =>
      patch(({ rehydration }) => {
        const { pending, failed } = without(rehydration, id);
        // Looks at the lists as they were before the removal. A failure counts just for an id that
        // was still listed, so a late one for a slide that `updateSlide` has since given text is
        // dropped. With pending [a], a failed a gives pending [] and failed [a].
        const hasFailed = !ok && (rehydration.pending.includes(id) || rehydration.failed.includes(id));
        return { rehydration: { pending, failed: hasFailed ? [...failed, id] : failed } };
      }),

    applyRehydratedText(id, changes) {
      const old = current().slides.get(id);
      // Text that reached the slide in the meantime is kept: the late result is turned down and
      // not laid over it.
      if (!old || !isTextOmitted(old)) return false;

      // The old `mergedData` dates from when the text was omitted, so it is removed and the merge
      // below starts without it.
      const slide = laidOver(old, { ...changes, textOmitted: undefined, mergedData: undefined });
      commit({ slides: withSlide(mergeWithCachedPreset(slide)) });
      representLiveSlideIfAmong(get, [id]);
      return true;
    },
  };
}

/** Where a slide stands is not for an update to change. */
function laidOver(old: SlideV3, changes: Partial<SlideV3>): SlideV3 {
  // These members come after `changes` in the spread, so an update cannot move the slide or give
  // it another id. `kind` can be replaced but not removed. The `undefined` members are dropped
  // last, after the changes are in, which is what turns a given `undefined` into a removal.
  const { id, parentId, slideIndex } = old;
  return withPresetId(
    withoutUndefined({ ...old, ...changes, id, kind: changes.kind ?? old.kind, parentId, slideIndex }),
  );
}

function without(
  { pending, failed }: TimelineFields['rehydration'],
  id: string,
): TimelineFields['rehydration'] {
  // Builds new arrays and leaves the given ones alone; an id in neither list changes nothing in
  // their contents.
  return { pending: pending.filter((other) => other !== id), failed: failed.filter((other) => other !== id) };
}
