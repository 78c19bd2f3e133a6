import { createLogger } from '../../utils/logger';

const REFUSAL_LOG_WINDOW_MS = 60_000;

export const log = createLogger('ControlLink');

/** For whatever a peer can cause as often as it likes. */
export function logThrottled(level: 'debug' | 'warn' | 'error', message: string, data?: unknown): void {
  log.throttle(message, REFUSAL_LOG_WINDOW_MS, level, message, data);
}

export function noteRefusal(reason: string): void {
  logThrottled('debug', 'Control link refused a connection or frame', { reason });
}
