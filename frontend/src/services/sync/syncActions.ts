import { notifyError } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('SyncActions');

/** Tells the operator of a refusal as well as of a failure. */
async function ask(action: string, request: Promise<{ ok: boolean }>, refusal: string): Promise<void> {
  try {
    const { ok } = await request;
    if (!ok) notifyError(refusal);
  } catch (error) {
    logger.warn(`${action} request failed`, error);
    notifyError(refusal);
  }
}

export function syncNow(): Promise<void> {
  const request = window.librarySyncAPI.syncNow();
  return ask('Sync now', request, "Couldn't start a sync. Try again in a moment.");
}

export function restartSync(): Promise<void> {
  const request = window.librarySyncAPI.restartSync();
  return ask('Restart sync', request, "Couldn't restart sync. Try again in a moment.");
}

/** The file with this id in the cloud, or else everything that the service lacks. */
export function downloadMediaNow(id?: string): Promise<void> {
  const request = window.librarySyncAPI.downloadMediaNow(id);
  return ask('Download now', request, "Couldn't start the download. Try again in a moment.");
}

export function retryItem(kind: string, localId: string): Promise<void> {
  const request = window.librarySyncAPI.retryItem(kind, localId);
  return ask('Retry', request, "Couldn't retry that item. Try Sync now.");
}
