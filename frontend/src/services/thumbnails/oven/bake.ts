import type { CaptureRequest } from '@shared/thumbnails/capture';
import { errorMessage } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';
import { CaptureError } from '../capture/captureError';
import { waitForRender } from './waitForRender';

const OVEN_CLIP_SIZE = { width: 640, height: 360 };
const OVEN_CLIP = { size: OVEN_CLIP_SIZE, fps: 24, maxDurationMs: 8000, bitrateBps: 900_000 };

const log = createRendererLogger('OvenRoot');

export function reportRenderFailure(requestId: string, error: unknown): void {
  const code = error instanceof CaptureError ? error.code : undefined;

  log.error('render failed', error, { requestId, code });
  window.appAPI.oven.reportError(requestId, errorMessage(error), code);
}

/** Waits for the stage to be painted, records it if a clip is wanted, and tells the main process. */
export async function bake(stage: HTMLElement, request: CaptureRequest, signal: AbortSignal): Promise<void> {
  const { oven } = window.appAPI;
  const { requestId } = request;

  try {
    await waitForRender(stage, request);
    signal.throwIfAborted();
    if (request.mode !== 'clip') return oven.reportReady(requestId);

    // The media toolkit is large, and most ovens never record anything.
    const { recordPresetClip } = await import('../clips/recordPresetClip');
    oven.reportClipComplete(requestId, await recordPresetClip(stage, { ...OVEN_CLIP, signal }));
  } catch (error) {
    if (!signal.aborted) reportRenderFailure(requestId, error);
    else if (request.mode === 'clip') oven.reportError(requestId, errorMessage(signal.reason), 'aborted');
  }
}
