import { withTimeout } from '@shared/utils/withTimeout';
import { createRendererLogger } from '@/utils/logger';
import type { TimelinePersistenceService } from './TimelinePersistenceService';

/** For both tries together: a quit waits five seconds, and the dirty exit must be recorded within them. */
const FLUSH_LIMIT_MS = 4000;

const logger = createRendererLogger('AppLifecycle');

/** Saves before a quit or a reload. When that fails, the next start is told that work may be missing. */
export async function saveBeforeLeaving(
  persistence: Pick<TimelinePersistenceService, 'flushNow' | 'hasUnsavedChanges'>,
): Promise<void> {
  const saved = persistence.flushNow().catch(() => {
    logger.warn('[EXIT] Quit flush failed, retrying once');
    return persistence.flushNow();
  });

  try {
    await withTimeout(saved, FLUSH_LIMIT_MS, { message: `flushNow timed out after ${FLUSH_LIMIT_MS}ms` });
  } catch (error) {
    logger.error('[EXIT] Quit flush failed after retry', error);
    if (!persistence.hasUnsavedChanges) return;

    await window.appAPI.crash
      .recordDirtyExit()
      .catch(() => logger.warn('[EXIT] Could not record dirty-exit flag'));
  }
}
