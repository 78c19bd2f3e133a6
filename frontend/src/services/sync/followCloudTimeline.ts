import type { TimelineChangedPayload } from '@shared/bridge/sync';
import { mergeCloudChecklist } from '@/services/autopilot/mergeCloudChecklist';
import { refreshStaleScriptureIfReady } from '@/services/bible/refreshStaleScripture';
import { deferWhileBusy } from '@/services/live/deferWhileLive';
import { timelinePersistence } from '@/services/saving/timelineSaving';
import { promoteLegacySlideDisplay } from '@/services/startup/promoteLegacySlideDisplay';
import { useAccountStore } from '@/stores/account/accountStore';
import { notify } from '@/stores/notifications/notify';
import { commitPendingTimelineHistory } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { UNDO_SHORTCUT } from '@/utils/undoKeys';
import { refillOmittedSlideText } from './refillOmittedSlideText';
import { rehydrateScripture } from './rehydrateScripture';

const logger = createRendererLogger('timelineChangedListener');

/** Takes the services that arrive from the cloud, but never while the program starts or its operator is busy. */
export function followCloudTimeline(): () => void {
  let waiting: TimelineChangedPayload | null = null;
  let callOff = () => {};

  function take(): void {
    const arrived = waiting;
    waiting = null;
    if (arrived) void applyCloudTimeline(arrived);
  }

  function takeWhenReady(): void {
    if (!waiting || useUnifiedStore.getState().init.status !== 'ready') return;
    callOff();
    callOff = deferWhileBusy(take);
  }
  // On a turn of its own, since the last steps of the start cannot be undone.
  const takeSoon = () => setTimeout(takeWhenReady);

  const subscriptions = [
    window.timelineSyncAPI.onTimelineChanged((arrived) => {
      waiting = arrived;
      takeSoon();
    }),
    useUnifiedStore.subscribe((state) => state.init.status, takeSoon),
    // Another seat, or none, must not end up with the service that waits for this one.
    useAccountStore.subscribe(({ selectedSeat, currentTeam }, before) => {
      if (selectedSeat?.id === before.selectedSeat?.id && currentTeam?.id === before.currentTeam?.id) return;
      waiting = null;
      callOff();
    }),
  ];
  return () => {
    callOff();
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}

async function applyCloudTimeline(arrived: TimelineChangedPayload): Promise<void> {
  const { contentHash, timelineOrder, source } = arrived;

  try {
    const { timeline } = useUnifiedStore.getState();
    const slides = new Map(
      arrived.slides.map(([id, slide]) => [id, refillOmittedSlideText(slide, timeline.slides.get(id))]),
    );

    // A step of its own, so that one undo brings back exactly what was here.
    commitPendingTimelineHistory();
    timeline.replaceTimeline({ timelineOrder, slides, groups: new Map(arrived.groups) });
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

  notify.info("Loaded this computer's latest service from the cloud", {
    id: 'cloud-timeline-loaded',
    description: `Press ${UNDO_SHORTCUT} to go back to what was on this machine.`,
  });

  try {
    await timelinePersistence.flushNow();
    window.timelineSyncAPI.confirmTimeline(contentHash);
  } catch (error) {
    logger.warn('The cloud timeline could not be saved yet', error);
  }

  await Promise.allSettled([promoteLegacySlideDisplay(), rehydrateScripture()]);
  refreshStaleScriptureIfReady('pull');
}
