import { createLogger } from '@backend/utils/logger';

const logger = createLogger('V3Adapter');

const ROW_LOG_WINDOW_MS = 60_000;

/** One fault on many rows logs a line a minute. The data names rows by id and never quotes their text. */
export function warnAboutRow(key: string, message: string, data: object): void {
  logger.throttle(key, ROW_LOG_WINDOW_MS, 'warn', message, data);
}
