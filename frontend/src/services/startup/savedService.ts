/*
 * Puts the saved service into the timeline and deals with a load that failed. The normal start,
 * the retry and the backup restore all go through adoptSavedTimeline. After a failure,
 * offerSavedServiceRecovery registers the retry for saves and shows a sticky notice, whose button
 * leads to reopenSavedTimeline or restoreBackup. Adopting a timeline sets the loaded latch,
 * removes the registered retry and dismisses that notice.
 */
import {
  DATABASE_UNAVAILABLE,
  type LoadTimelineReply,
  type SavedTimeline,
  type TimelineFailure,
} from '@shared/bridge/timeline';
import { deserializeTimeline } from '@shared/timeline/timeline';
import { countOf } from '@shared/utils/countOf';
import { type OpenOutcomes, openOutcomeNotice } from '@/services/databases/openOutcomeNotice';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { notify, notifyError, notifySuccess } from '@/stores/notifications/notify';
import {
  isSavedTimelineLoaded,
  markSavedTimelineLoaded,
  setSavedTimelineReopen,
} from '@/stores/timeline/savedTimelineLatch';
import { clearTimelineHistory, runWithoutTimelineHistory } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { reportLabelledError } from '@/utils/errorReporting';
import { createRendererLogger } from '@/utils/logger';
import { mergeTimelines } from './mergeTimelines';
import { prepareSlides } from './prepareSlides';

/**
 * Both failure notices carry this id, so one lookup or one dismiss serves whichever of them is up.
 */
const SAVED_SERVICE_NOTICE_ID = 'saved-service';
const SAVED_SERVICE_NOTICE = {
  id: SAVED_SERVICE_NOTICE_ID,
  sticky: true,
  // The page may have crashed in the middle of a show, which goes on without its service.
  critical: true,
  source: 'useAppInitialization',
};
const KEPT_SENTENCE = 'The slides you added are at the end.';

const logger = createRendererLogger('SavedService');

/**
 * Drops false, undefined and empty parts before joining, so an optional sentence leaves no stray
 * space behind.
 */
const sentences = (...parts: Array<string | false | undefined>) => parts.filter(Boolean).join(' ');

/** A call made while one is running joins it. */
function singleFlight<Result>(work: () => Promise<Result>): () => Promise<Result> {
  let running: Promise<Result> | undefined;

  return () => {
    // The slot is emptied when the work settles, also after a rejection, so the next call starts
    // afresh. Calls made before that share one promise and one outcome.
    running ??= work().finally(() => {
      running = undefined;
    });
    return running;
  };
}

export function isSavedServiceNoticeUp(): boolean {
  const { toasts, toastQueue } = useNotificationStore.getState();
  // A notice counts as up whether it is among the toasts or still in the queue.
  return [...toasts, ...toastQueue].some(({ id }) => id === SAVED_SERVICE_NOTICE_ID);
}

/** Puts the saved service in the timeline, and only then allows saves. Answers how many added items it kept. */
export function adoptSavedTimeline(saved: SavedTimeline): number {
  const current = useUnifiedStore.getState().timeline;
  // With a saved order of a, b and a current order of b, c, the result is a, b, c and keptCount is
  // 1. Where both sides hold a slide with the same id, the saved one wins.
  const { timeline, keptCount } = mergeTimelines(deserializeTimeline(saved), current);

  runWithoutTimelineHistory(() => current.replaceTimeline(timeline));
  // Every earlier step is a timeline without the saved service: undoing to one would erase it.
  clearTimelineHistory();

  // Marked only after the replacement has gone through. From here on reopenSavedTimeline answers
  // true without loading again, so the registered retry can go too.
  markSavedTimelineLoaded();
  setSavedTimelineReopen(null);
  notify.dismiss(SAVED_SERVICE_NOTICE_ID);
  return keptCount;
}

function acknowledgeOpenOutcomes(): void {
  window.timelineAPI
    .acknowledgeOpenOutcome()
    .catch((error) => reportLabelledError('SavedService.acknowledge', error));
}

/** Tells of any database that did not open normally, and answers what was told. */
export function showOpenOutcome(outcomes: OpenOutcomes) {
  const notice = openOutcomeNotice(outcomes);
  if (!notice) return null;

  notify[notice.level](notice.title, { id: 'open-outcome', sticky: true, description: notice.description });
  // Acknowledged only after the notice has been handed over, and not waited for. If the call
  // fails, the error is reported and the notice stays.
  acknowledgeOpenOutcomes();
  return notice;
}

const reopenSavedTimeline = singleFlight(async () => {
  // A late call must not adopt a second time: saved slides win in the merge, so edits made since
  // the first time would be overwritten.
  if (isSavedTimelineLoaded()) return true;

  // A call that rejects is only logged. The check below then treats it like a refused load, so
  // callers get false and not an exception.
  const reply = await window.timelineAPI
    .loadTimeline()
    .catch(() => logger.warn('Saved timeline retry could not reach the app'));
  if (!reply?.success) return false;

  const keptCount = adoptSavedTimeline(reply);
  // The success message is left out when an outcome notice was shown, so the operator gets one
  // message, not two.
  if (!showOpenOutcome(reply)) {
    notifySuccess('Your saved service is open', {
      id: 'timeline-reload-success',
      description: keptCount > 0 ? KEPT_SENTENCE : undefined,
    });
  }
  // Not awaited, so whoever asked for the reopening does not wait for merged text and fonts.
  // prepareSlides handles its own errors.
  void prepareSlides();
  return true;
});

const restoreBackup = singleFlight(async () => {
  try {
    const reply = await window.timelineAPI.restoreCheckpoint();
    // Thrown so that a refused restore and a rejected call end in the same catch.
    if (!reply.success) throw new Error(reply.error);

    const keptCount = adoptSavedTimeline(reply);
    // Read from the store again after the adoption, so the number includes the slides that were
    // kept.
    const count = useUnifiedStore.getState().timeline.slides.size;
    notifySuccess('Your saved service was restored', {
      id: 'timeline-restore-success',
      description: sentences(
        `Your service now has ${countOf(count, 'slide')}.`,
        keptCount > 0 && KEPT_SENTENCE,
      ),
    });
    void prepareSlides();
  } catch (error) {
    logger.error('Backup restore failed', error);
    // It takes the place of the notice whose button was pressed, which is still on its way out.
    notify.dismiss(SAVED_SERVICE_NOTICE_ID);
    notifyError("We couldn't restore the backup", {
      id: 'timeline-restore-failed',
      description: 'Please contact support if this keeps happening.',
    });
  }
});

function showDatabaseUnavailable(libraryText?: string): void {
  async function tryAgain() {
    // Another failure puts the notice up again, without the library text, which belongs to the
    // first telling. Pressing the button during a running attempt joins that attempt.
    if (!(await reopenSavedTimeline())) showDatabaseUnavailable();
  }

  notify.error("We couldn't open your saved service", {
    ...SAVED_SERVICE_NOTICE,
    code: 'TIMELINE_DB_UNAVAILABLE',
    description: sentences(
      "Nothing was deleted. Press Try again. If it still won't open, quit Orvane and open it again.",
      libraryText,
    ),
    actions: [{ label: 'Try again', onClick: tryAgain }],
  });
}

function showLoadFailed(checkpointExists: boolean, libraryText?: string): void {
  // The advice and the button hang on the same flag, so the text speaks of a backup below only
  // when there is a button for it.
  const advice = checkpointExists ? 'Restore the backup below.' : 'Contact support if this continues.';

  notify.error("We couldn't load your saved service", {
    ...SAVED_SERVICE_NOTICE,
    code: 'TIMELINE_LOAD_FAILED',
    description: sentences('Nothing was deleted.', advice, libraryText),
    actions: checkpointExists ? [{ label: 'Restore from backup', onClick: restoreBackup }] : [],
  });
}

/** After a failed load: says so, and offers the way back. Until then every save tries the load again first. */
export function offerSavedServiceRecovery(
  { reason, libraryOpenOutcomes }: LoadTimelineReply & TimelineFailure,
  checkpointExists: boolean,
): void {
  setSavedTimelineReopen(reopenSavedTimeline);

  // The library's outcome is worked into the failure notice and gets none of its own. It is
  // acknowledged below only if there was something to tell.
  const library = openOutcomeNotice({ libraryOpenOutcomes });
  const libraryText = library ? `${library.title}. ${library.description}` : undefined;

  if (reason === DATABASE_UNAVAILABLE) showDatabaseUnavailable(libraryText);
  else showLoadFailed(checkpointExists, libraryText);
  if (library) acknowledgeOpenOutcomes();
}
