import { type PublishResult, presentChannels } from '@shared/bridge/presentation';
import { normalizeFrame, validateFrame } from '@shared/engineFeed/engineFrame';
import { errorMessage } from '@shared/utils/errorName';
import type { ShellWindow } from '@shell/windows';
import { pushTo } from '../ipc/pushTo';
import { createLogger } from '../utils/logger';

// These lines are kept from every service, so they carry ids and counts and never the words of a slide.
const logger = createLogger('Engine');

/** Checks a frame and pushes it on the frame feed. A window that fails does not stop the others. */
export function publishFrameToEngine(candidate: unknown, windows: readonly ShellWindow[]): PublishResult {
  const startedAt = Date.now();

  const check = validateFrame(candidate);
  if (!check.ok) {
    logger.error('❌ Frame validation failed:', check.error);
    return { ok: false, error: `Validation failed: ${check.error}` };
  }

  const frame = normalizeFrame(check.frame);
  logger.info(
    `📡 Publishing frame: id=${frame.frameId} output=${frame.output} layers=${frame.layers.length}`,
  );

  const reached = windows.filter((window) => {
    try {
      return pushTo(window, presentChannels.onFrameBatch, frame);
    } catch (error) {
      logger.warn(`❌ Failed to broadcast to editor window ${window.id}:`, errorMessage(error));
      return false;
    }
  });

  const duration = Date.now() - startedAt;
  logger.info(`✅ Frame published in ${duration}ms`, { broadcastCount: reached.length });
  return { ok: true, frameId: frame.frameId, totalWindows: reached.length, duration };
}
