import { createLogger } from '@backend/utils/logger';
import { DAY_MS } from '@shared/utils/durations';

const FAILURE_LOG_WINDOW_MS = DAY_MS / 4;

export const log = createLogger('Store');

/**
 * For a failure that comes again with every pass over the library: a few lines a day for each `subject`. The data holds
 * ids and codes alone, since whoever has an address of the store can use it.
 */
export function warnOfStore(message: string, subject: string, data?: Record<string, unknown>): void {
  log.throttle(`${message}:${subject}`, FAILURE_LOG_WINDOW_MS, 'warn', message, data);
}
