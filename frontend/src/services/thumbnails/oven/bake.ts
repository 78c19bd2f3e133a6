import type { CaptureRequest } from '@shared/thumbnails/capture';
import { errorMessage } from '@shared/utils/errorName';
import { CaptureError } from '@/renderer/capture/captureError';
import { waitForRender, waitForVideos } from './waitForRender';

/** Waits for the stage to be painted, records it if a clip is wanted, and tells the main process. */
export async function bake(stage: HTMLElement, request: CaptureRequest, signal: AbortSignal): Promise<void> {
  const { oven } = window.appAPI;
  const { requestId } = request;

  try {
    await waitForVideos(stage);
    await waitForRender(stage, request);
    signal.throwIfAborted();
    if (request.mode !== 'clip') return oven.reportReady(requestId);

    // The media toolkit is large, and most ovens never record anything.
    const { recordPresetClip } = await import('../clips/recordPresetClip');
    oven.reportClipComplete(requestId, await recordPresetClip(stage, signal));
  } catch (error) {
    // The main process has given up on an aborted request, and has moved on.
    if (signal.aborted) return;

    oven.reportError(requestId, errorMessage(error), error instanceof CaptureError ? error.code : undefined);
  }
}
