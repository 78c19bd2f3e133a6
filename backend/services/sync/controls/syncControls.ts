import { createLogger } from '@backend/utils/logger';
import type { LastChanges } from '@shared/bridge/sync';
import { errorFields } from '@shared/utils/errorName';
import { withTimeout } from '@shared/utils/withTimeout';
import type { Emits } from '@shell/events';
import type { PowerEvents } from '@shell/system';
import { getSyncHealth } from '../status/syncHealth';
import { syncEngines } from './syncEngines';

const logger = createLogger('syncControls');

const COOLDOWN_MS = 2000;
const SEND_LIMIT_MS = 2500;

const lastAccepted = { restart: 0, syncNow: 0 };

/** Starts a pass on every engine that runs, and answers how many that is. Nobody waits for a pass to end. */
export function syncAllNow({ includeTimeline = true } = {}): number {
  const { library, timeline, media } = syncEngines;
  const engines = { library, timeline: includeTimeline ? timeline : undefined, media };

  let started = 0;
  for (const [name, refs] of Object.entries(engines)) {
    if (!refs?.engine.isRunning()) continue;

    started += 1;
    refs.engine.syncNow().catch((error: unknown) => {
      logger.warn('Sync pass failed', { engine: name, ...errorFields(error) });
    });
  }
  return started;
}

export function retryWaiting(): void {
  for (const refs of [syncEngines.library, syncEngines.timeline, syncEngines.media])
    refs?.engine.retryWaiting();
}

/**
 * For a computer that is about to leave its seat: sends what was saved last, with the photos and videos that the service
 * shows.
 */
export async function sendLastChanges(): Promise<LastChanges> {
  const { timeline, library, media } = syncEngines;
  const answers = await Promise.all([
    inTime(timeline?.engine.sendNow()),
    inTime(library?.engine.sendNow()),
    inTime(media?.engine.sendService(SEND_LIMIT_MS)),
  ]);
  if (getSyncHealth().cloudLibraryPaused) return 'sent';
  return answers.find((answer) => answer !== 'sent') ?? 'sent';
}

/** Who shuts a laptop right after the last edit may open the service on another computer next. */
export function sendBeforeSleep(power: Emits<PowerEvents>): void {
  power.on('suspend', () => void sendLastChanges());
}

async function inTime(sending: Promise<LastChanges> | undefined): Promise<LastChanges> {
  if (!sending) return 'sent';
  try {
    return await withTimeout(sending, SEND_LIMIT_MS, { fallback: 'left-behind' });
  } catch (error) {
    logger.warn('The last changes could not be sent', errorFields(error));
    return 'left-behind';
  }
}

/** The operator's own request. False when it comes too soon after the last one, or when nothing runs. */
export function syncNow(options?: { includeTimeline?: boolean }): boolean {
  if (isTooSoon('syncNow')) return false;

  const started = syncAllNow(options);
  if (started > 0) logger.info('Sync started by the user', { engines: started });
  return started > 0;
}

/** Nothing that waits is lost by it. */
export function restartSync(): boolean {
  if (isTooSoon('restart')) return false;

  try {
    for (const refs of [syncEngines.library, syncEngines.timeline, syncEngines.media]) {
      refs?.engine.stop();
      refs?.engine.syncScope();
    }
    logger.info('Sync restarted by the user');
    return true;
  } catch (error) {
    logger.error('Sync restart failed', errorFields(error));
    return false;
  }
}

/** Resolves once the pass has settled, and at once without a library engine. */
export async function pullLibraryNow(): Promise<void> {
  await syncEngines.library?.engine.requestPullNow();
}

function isTooSoon(control: keyof typeof lastAccepted): boolean {
  const now = Date.now();
  if (Math.abs(now - lastAccepted[control]) < COOLDOWN_MS) return true;

  lastAccepted[control] = now;
  return false;
}
