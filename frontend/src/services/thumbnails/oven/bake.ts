import type { CaptureRequest } from '@shared/thumbnails/capture';
import { errorMessage } from '@shared/utils/errorName';
import { CaptureError } from '@/renderer/capture/captureError';
import { waitForRender } from './waitForRender';

/** Waits for the stage to be painted, records it if a clip is wanted, and tells the main process. */
export async function bake(stage: HTMLElement, request: CaptureRequest, signal: AbortSignal): Promise<void> {
  const { oven } = window.appAPI;
  const { requestId } = request;

  try {
    await waitForRender(stage, request);
    signal.throwIfAborted();
    oven.reportReady(requestId);
  } catch (error) {
    // The main process has given up on an aborted request, and has moved on.
    if (signal.aborted) return;

    oven.reportError(requestId, errorMessage(error), error instanceof CaptureError ? error.code : undefined);
  }
}
