/*
 * Takes Bible text that may no longer be kept out of the open service, its undo history, the
 * stored copies and the slide library. A new policy waits for the service to load and then for a
 * quiet moment before removeText does the work.
 */
import { slideTextMustGo, textRemovalOf } from '@shared/bible/licensedSlides';
import { coversNothing, type LicensedTextRemovalPolicy } from '@shared/bible/removalPolicy';
import { orThrow } from '@shared/bridge/contract';
import { countOf } from '@shared/utils/countOf';
import { deferWhileBusy } from '@/services/live/deferWhileLive';
import { timelinePersistence } from '@/services/saving/timelineSaving';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { notify } from '@/stores/notifications/notify';
import { clearTimelineHistory, runWithoutTimelineHistory } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('LicensedTextRemoval');

let latest = '';
let callOff = () => {};

/** Removes the text that a policy covers from this computer, once the service is loaded and nothing is on the screens. */
export function applyLicensedTextRemoval(policy: LicensedTextRemovalPolicy): void {
  // Compared as JSON, so the same policy in a new object is not applied twice in a row.
  const key = JSON.stringify(policy);
  if (key === latest) return;
  latest = key;

  callOff();
  if (coversNothing(policy)) return;

  callOff = whenServiceLoaded(() => {
    callOff = deferWhileBusy(() => void removeText(policy));
  });
}

function whenServiceLoaded(action: () => void): () => void {
  if (useUnifiedStore.getState().init.status === 'ready') {
    action();
    return () => {};
  }
  const unsubscribe = useUnifiedStore.subscribe(
    ({ init }) => init.status === 'ready',
    (isLoaded) => {
      // A status can also change away from ready, which must not start anything. Unsubscribing
      // first keeps a later change from running the action again.
      if (!isLoaded) return;
      unsubscribe();
      action();
    },
  );
  return unsubscribe;
}

async function removeText(policy: LicensedTextRemovalPolicy): Promise<void> {
  const { timeline } = useUnifiedStore.getState();
  // Slides that are already empty are left out, so the number in the notice counts only those that
  // lose their words now.
  const covered = [...timeline.slides.values()].filter(
    (slide) => Boolean(slide.content) && slideTextMustGo(slide, policy),
  );
  runWithoutTimelineHistory(() => {
    for (const slide of covered) timeline.updateSlide(slide.id, textRemovalOf(slide));
  });
  // An undo would bring the text back.
  clearTimelineHistory();

  if (covered.length > 0) {
    notify.warning(`The words of ${countOf(covered.length, 'Bible verse')} were removed`, {
      id: 'licensed-text-removed',
      sticky: true,
      description:
        'Their publisher no longer allows them to be shown. Add them again in another translation.',
    });
  }

  // The emptied slides are saved before the stored text is scrubbed, and the library is read again
  // last. A step that fails skips those after it and is only logged.
  try {
    await timelinePersistence.flushNow();
    await orThrow(window.appAPI.bible.scrubLicensedText());
    await SlideLibraryClient.refresh();
  } catch (error) {
    logger.error('Licensed Bible text could not be removed everywhere', error);
  }
}
