import { createLogger } from '@backend/utils/logger';

const ROW_LOG_WINDOW_MS = 60_000;

export const log = createLogger('UnifiedPresetDatabase');

/** For a failure that can strike every preset of a library: one line and a count, not a line each. */
export function warnPerPreset(message: string, data?: unknown): void {
  log.throttle(message, ROW_LOG_WINDOW_MS, 'warn', message, data);
}
