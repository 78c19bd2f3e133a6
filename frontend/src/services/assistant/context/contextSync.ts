/*
 * Sends snapshots of the workspace to the assistant's service, after a change in a watched store
 * has settled or directly before a message. A snapshot joins the device details with the
 * workspace, is compared as text with the last one, and is then numbered and posted. The timer,
 * the request and the number are shared by the whole module, so a newer snapshot takes the place
 * of one still under way.
 */
import { errorName } from '@shared/utils/errorName';
import { withTimeout } from '@shared/utils/withTimeout';
import { useGuidedFixStatusStore } from '@/stores/assistant/guidedFixStatusStore';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useErrorCodeLog } from '@/stores/notifications/errorCodeLog';
import { usePresetManagerModal } from '@/stores/presetManager/presetManagerModal';
import { useCloudSyncStatusStore } from '@/stores/sync/cloudSyncStatusStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { createRendererLogger } from '@/utils/logger';
import { chatToken, requestChat } from '../chatApi';
import { takeContextSnapshot, withoutEmptyFields } from './contextSnapshot';

const SETTLE_MS = 500;
/** The operator's message waits no longer for it. */
const MESSAGE_WAIT_MS = 1500;
const WARNING_WINDOW_MS = 60_000;

const logger = createRendererLogger('WrennaContext');

const SOURCES = [
  useUnifiedStore,
  useAutopilotControlStore,
  useErrorCodeLog,
  useOnlineStatusStore,
  useCloudSyncStatusStore,
  usePresetManagerModal,
  useGuidedFixStatusStore,
];

/**
 * The text is kept without the number and the time, which would make every snapshot look new.
 */
let lastSent: string | null = null;
let sequence = 0;
let timer: ReturnType<typeof setTimeout> | undefined;
let request: AbortController | null = null;
let device: Promise<object> | undefined;

/**
 * Does not reject when the diagnostics fail, so a snapshot can still go out with the locale alone.
 */
async function describeDevice(): Promise<object> {
  try {
    const { appVersion, platform, osVersion, arch, locale } = await window.appAPI.support.getDiagnostics();
    return { app_version: appVersion, os: platform, os_version: osVersion, arch, locale };
  } catch {
    logger.warn('getDiagnostics failed; using minimal device context');
    return { locale: navigator.language };
  }
}

async function post(snapshot: object, signal: AbortSignal): Promise<void> {
  const warn = (key: string, message: string, data: object) =>
    logger.throttle(key, WARNING_WINDOW_MS, 'warn', message, data);

  const token = await chatToken();
  if (!token) return;
  try {
    const response = await requestChat('POST', '/context', token, { body: snapshot, signal });
    if (!response.ok) warn('postContext.status', 'Context POST failed', { status: response.status });
  } catch (error) {
    // An abort is the normal end of a request that a newer snapshot replaced, and is no cause for
    // a warning.
    if (!signal.aborted) warn('postContext.threw', 'Context POST threw', { error: errorName(error) });
  }
}

/** Sends how the workspace stands, unless the service knows it or `force` is set. Answers once it has been sent. */
async function syncContext(force: boolean): Promise<void> {
  if (!useOnlineStatusStore.getState().isOnline) return;

  // The promise is kept, so the device is described once, even if two calls come close together.
  device ??= describeDevice();
  const snapshot = { ...(await device), ...takeContextSnapshot(), client: 'desktop' };
  const text = JSON.stringify(snapshot);
  if (!force && text === lastSent) return;

  lastSent = text;
  // Raised before the post, so tellContext can answer with this number even when its wait runs
  // out.
  sequence += 1;
  request?.abort();
  request = new AbortController();
  const numbered = { ...snapshot, snapshot_seq: sequence, snapshot_at: new Date().toISOString() };
  await post(withoutEmptyFields(numbered), request.signal);
}

/** Before a message: answers the number of the snapshot that the message was written against. */
export async function tellContext(): Promise<number> {
  // The forced snapshot below already covers the change that the timer was waiting to send.
  clearTimeout(timer);
  await withTimeout(syncContext(true), MESSAGE_WAIT_MS, { fallback: undefined });
  return sequence;
}

/** Keeps the assistant informed of the workspace until the signal aborts. */
export function followContext(end: AbortSignal): void {
  function schedule(): void {
    clearTimeout(timer);
    // Every change starts the wait again: changes at 0, 300 and 600 ms lead to one sync, at 1100
    // ms.
    timer = setTimeout(() => void syncContext(false), SETTLE_MS);
  }

  const subscriptions = SOURCES.map((source) => source.subscribe(schedule));
  // The first snapshot does not wait for a change.
  void syncContext(false);

  end.addEventListener('abort', () => {
    for (const unsubscribe of subscriptions) unsubscribe();
    clearTimeout(timer);
    request?.abort();
    // With both reset, the next followContext sends its first snapshot even if nothing has
    // changed, and counts from 1 again.
    lastSent = null;
    sequence = 0;
  });
}
