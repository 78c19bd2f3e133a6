import type { PresenceDb } from '@/services/cloud/PresenceDb';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('ServerTime');

let serverTimeOffsetMs = 0;

/** The time by the server's clock, as far as it is known. This computer's may be hours off. */
export function getServerNow(): number {
  return Date.now() + serverTimeOffsetMs;
}

/** Answers its clean-up. */
export function followServerClock(presence: PresenceDb): () => void {
  return presence.watchValue(
    '.info/serverTimeOffset',
    (offset) => {
      serverTimeOffsetMs = typeof offset === 'number' ? offset : 0;
      logger.change('offset', serverTimeOffsetMs, 'debug', 'Server time offset updated', {
        offsetMs: serverTimeOffsetMs,
      });
    },
    () => {},
  );
}
