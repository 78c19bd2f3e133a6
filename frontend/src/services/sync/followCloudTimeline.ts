import type { TimelineChangedPayload } from '@shared/bridge/sync';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { mergeCloudChecklist } from '@/services/autopilot/mergeCloudChecklist';
import { refreshStaleScriptureIfReady } from '@/services/bible/refreshStaleScripture';
import { deferWhileServiceInUse } from '@/services/live/deferWhileLive';
import { isShowUnderWay, onShowChange } from '@/services/live/show';
import { hasOwnItems } from '@/services/sampleService/hasOwnItems';
import { timelinePersistence } from '@/services/saving/timelineSaving';
import { promoteLegacySlideDisplay } from '@/services/startup/promoteLegacySlideDisplay';
import { useAccountStore } from '@/stores/account/accountStore';
import { notify, notifyInfo, notifyWarning } from '@/stores/notifications/notify';
import {
  arrivedSince,
  commitPendingTimelineHistory,
  markMoment,
  sealTimelineHistory,
  undoTimeline,
  useTimelineHistory,
} from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { refillOmittedSlideText } from '@/utils/timeline/refillOmittedSlideText';
import { isSameService, withArrivals } from '@/utils/timeline/withArrivals';
import { UNDO_SHORTCUT } from '@/utils/undoKeys';

const LOADED = "Loaded this computer's latest service from the cloud";
const WAITING_ID = 'cloud-timeline-waiting';

const REPLACED = {
  edits: {
    description: 'It took the place of changes that were made here.',
    label: 'Bring them back',
  },
  'whole-service': {
    description: 'The one that it replaced is not in the cloud.',
    label: 'Bring it back',
  },
};

const logger = createRendererLogger('timelineChangedListener');

function lastEdit() {
  const { held, pastStates } = useTimelineHistory.getState();
  return held ?? pastStates.at(-1);
}

/** Nobody misses the program's sample service. */
function isUntouchedSample(): boolean {
  const { timeline, settings } = useUnifiedStore.getState();
  return !lastEdit() && !hasOwnItems(timeline.timelineOrder, settings.guides.sampleServiceItemIds);
}

/** How things stood here when a copy came, as the first of those that it stands for. */
interface Before extends Pick<TimelineChangedPayload, 'replaces'> {
  /** What the operator had last done, and saved. */
  edit: ReturnType<typeof lastEdit>;
  service: TimelineV3;
  /** What a phone has sent since this moment is in no copy of the cloud. */
  unsentSince: number;
}

function describeBefore({ replaces, replacesOtherSeat }: TimelineChangedPayload): Before {
  // The program, too, changes a service that nobody has touched, as it opens.
  const isSaved = !timelinePersistence.hasUnsavedChanges || isUntouchedSample();
  const isInCloud = isSaved && replaces === 'nothing';

  return {
    replaces: isSaved || replaces !== 'nothing' ? replaces : editsOf(replacesOtherSeat),
    edit: lastEdit(),
    service: useUnifiedStore.getState().timeline,
    unsentSince: isInCloud || replacesOtherSeat ? markMoment() : 0,
  };
}

const editsOf = (isOtherSeats: boolean) => (isOtherSeats ? 'whole-service' : 'edits');

/** Takes the services that arrive from the cloud, but never by itself while the program starts or its operator is busy. */
export function followCloudTimeline(): () => void {
  let waiting: (TimelineChangedPayload & { before: Before }) | null = null;
  let callOff = () => {};

  function forget(): void {
    waiting = null;
    callOff();
    notify.dismiss(WAITING_ID);
  }

  function take(): void {
    const arrived = waiting;
    forget();
    if (!arrived) return;

    const { before, ...copy } = arrived;
    const { timeline } = useUnifiedStore.getState();
    const kept = arrivedSince(before.unsentSince);
    const isEdited =
      lastEdit() !== before.edit && !isSameService(withArrivals(before.service, timeline, kept), timeline);

    let { replaces } = before;
    if (replaces === 'nothing' && isEdited) replaces = editsOf(copy.replacesOtherSeat);
    if (replaces === 'whole-service' && isUntouchedSample()) replaces = 'nothing';
    void applyCloudTimeline({ ...copy, replaces }, kept);
  }

  function takeWhenReady(): void {
    if (!waiting || useUnifiedStore.getState().init.status !== 'ready') return;
    callOff();
    callOff = deferWhileServiceInUse(take);
    offerDuringShow();
  }

  /** The change that this show was prepared with may be the one that has just arrived. */
  function offerDuringShow(): void {
    if (!waiting || !isShowUnderWay()) return;

    notify.info("This computer's latest service has arrived", {
      id: WAITING_ID,
      description: 'It opens by itself after the show.',
      action: { label: 'Open it now', onClick: take },
      critical: true,
    });
  }
  // On a turn of its own, since the last steps of the start cannot be undone.
  const takeSoon = () => setTimeout(takeWhenReady);

  const subscriptions = [
    window.timelineSyncAPI.onTimelineChanged((arrived) => {
      // Each edit that is made meanwhile has the same copy sent again.
      const isKnown = waiting?.contentHash === arrived.contentHash;
      waiting = { ...arrived, before: waiting?.before ?? describeBefore(arrived) };
      if (!isKnown) takeSoon();
    }),
    useUnifiedStore.subscribe((state) => state.init.status, takeSoon),
    // Another seat, or none, must not end up with the service that waits for this one.
    useAccountStore.subscribe(({ selectedSeat, currentTeam }, before) => {
      if (selectedSeat?.id === before.selectedSeat?.id && currentTeam?.id === before.currentTeam?.id) return;
      forget();
    }),
    onShowChange(offerDuringShow),
  ];
  return () => {
    callOff();
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}

/** With the items that a phone has sent meanwhile, which nobody here could send again. */
async function applyCloudTimeline(
  arrived: TimelineChangedPayload,
  keptIds: readonly string[],
): Promise<void> {
  const { contentHash, timelineOrder, source } = arrived;

  try {
    const { timeline } = useUnifiedStore.getState();
    const slides = new Map(
      arrived.slides.map(([id, slide]) => [id, refillOmittedSlideText(slide, timeline.slides.get(id))]),
    );

    // A step of its own, so that one undo brings back exactly what was here.
    commitPendingTimelineHistory();
    const service = { timelineOrder, slides, groups: new Map(arrived.groups) };
    timeline.replaceTimeline(withArrivals(service, timeline, keptIds));
    commitPendingTimelineHistory();
    mergeCloudChecklist(arrived.checklist);
    logger.info('Applied cloud timeline', { source, slides: slides.size });
  } catch (error) {
    logger.error('Failed to apply the cloud timeline', error);
    notify.error("We couldn't load the cloud copy of your service", {
      code: 'CLOUD_TIMELINE_APPLY_FAILED',
      source: 'timelineChangedListener',
      description: 'Nothing on this computer was changed. Your service is still here.',
    });
    return;
  }

  tellOfArrival(arrived);

  try {
    await timelinePersistence.flushNow();
    window.timelineSyncAPI.confirmTimeline(contentHash);
  } catch (error) {
    logger.warn('The cloud timeline could not be saved yet', error);
  }

  await promoteLegacySlideDisplay().catch(() => {});
  refreshStaleScriptureIfReady('pull');
}

/** Right after the replacement. */
function tellOfArrival({ replaces, replacesOtherSeat }: TimelineChangedPayload): void {
  const bringBack = replacesOtherSeat ? sealTimelineHistory() : null;

  if (replaces === 'nothing') {
    const advice = `Press ${UNDO_SHORTCUT} to go back to what was on this machine.`;
    notifyInfo(LOADED, { id: 'cloud-timeline-loaded', description: bringBack ? undefined : advice });
  } else if (bringBack) {
    const { description, label } = REPLACED[replaces];
    notifyWarning(LOADED, { description, action: { label, onClick: bringBack } });
  } else {
    offerUndo(REPLACED[replaces]);
  }
}

/** The notice stays up for as long as its button can take the replacement back. */
function offerUndo({ description, label }: (typeof REPLACED)['edits']): void {
  const replacement = useTimelineHistory.getState().pastStates.at(-1);
  const canUndo = () => useTimelineHistory.getState().pastStates.some((step) => step === replacement);

  const toastId = notifyWarning(LOADED, {
    description,
    action: {
      label,
      onClick() {
        while (canUndo()) undoTimeline();
      },
    },
  });
  const unsubscribe = useTimelineHistory.subscribe(() => {
    if (canUndo()) return;
    unsubscribe();
    notify.dismiss(toastId);
  });
}
