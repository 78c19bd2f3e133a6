import type { LiveSlide } from '@shared/frames/liveSlide';
import type { ServiceRecord } from '@shared/serviceRecord/serviceRecord';
import { withTimeout } from '@shared/utils/withTimeout';
import { currentTeamId } from '@/stores/account/accountStore';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { AiredSlideRecorder } from './AiredSlideRecorder';
import { createServiceRecordBridge } from './createServiceRecordBridge';
import { createServiceTracker } from './createServiceTracker';
import { noteRecordFailure, noteRecordResult } from './recordReports';

const FLUSH_LIMIT_MS = 1500;
const IDLE_LIMIT_MS = 500;

const recorder = new AiredSlideRecorder({
  timeline: () => useUnifiedStore.getState().timeline,
  teamId: currentTeamId,
  whenIdle: () => new Promise((resolve) => requestIdleCallback(() => resolve(), { timeout: IDLE_LIMIT_MS })),
});

const serviceTracker = createServiceTracker();
const bridge = createServiceRecordBridge(serviceTracker, (service) => recorder.finalize(service));

export const { endServiceOnQuit, whenServicesAreRecorded } = bridge;
export const { getOpenService, subscribeServiceEnded, subscribeServiceStarted } = serviceTracker;

/** Follows the microphone, and ends the record of each service. Gives the function that stops it. */
export function keepServiceRecord(): () => void {
  const stopFinalizing = bridge.sendEndedServicesToRecord();
  const stopListening = useAutopilotControlStore.subscribe(({ isListening }, before) => {
    if (isListening !== before.isListening) serviceTracker.listeningChanged(isListening, currentTeamId());
  });

  const stopHearing = window.aiAPI.onSpeechHeard(serviceTracker.speechHeard);

  return () => {
    stopFinalizing();
    stopListening();
    stopHearing();
  };
}

/**
 * Hears of every slide that reached the screens. One that came by itself, as a loop's next one does, is no sign that a
 * service goes on. Returns at once and never throws.
 */
export function recordAiredSlide(slide: LiveSlide, slideId: string, isByItself: boolean): void {
  // The tracker first: the slide may end a service that went quiet, and then belongs to the next one.
  serviceTracker.slidePresented(slideId, currentTeamId(), isByItself);
  if (!isByItself || getOpenService()) recorder.record(slide, isByItself);
}

export async function finalizeStaleRecords(): Promise<void> {
  try {
    noteRecordResult('finalizeStale', await window.serviceRecordAPI.finalizeStale());
  } catch {
    noteRecordFailure('finalizeStale', 'bridge-error');
  }
}

/** The newest first, of any status if none is given. None when they cannot be read, which a later call may mend. */
export async function listServiceRecords(
  status: ServiceRecord['status'] | undefined,
  limit: number,
): Promise<ServiceRecord[]> {
  const reply = await window.serviceRecordAPI.list({ status, limit }).catch(() => null);
  return reply?.ok ? reply.records : [];
}

/** Puts the service that is under way on disk. Part of a quit, which it holds up for so long at most. */
export async function flushServiceRecord(): Promise<void> {
  const flushed = recorder.flush().then(
    () => 'done' as const,
    () => 'bridge-error' as const,
  );
  const outcome = await withTimeout(flushed, FLUSH_LIMIT_MS, { fallback: 'timeout' as const });
  if (outcome !== 'done') noteRecordFailure('flush', outcome);
}
