/*
 * Logs uncaught errors and unhandled promise rejections of the window. Rejections pass through a
 * shared breaker first, which drops them while it is open; uncaught errors are logged without that
 * limit.
 */
import { isRecord } from '@shared/utils/isRecord';
import { createRendererLogger } from '@/utils/logger';
import { CircuitBreaker, type ErrorCategory } from './CircuitBreaker';

const logger = createRendererLogger('GlobalErrorHandler');

/** Keeps a storm of failures from flooding the log and the reports. */
export const globalRejectionBreaker = new CircuitBreaker({
  name: 'global-promise-rejection',
  onOpen: (category) => logger.warn('🔴 Circuit breaker OPENED', { category }),
});

function categorizeRejection(message: string): ErrorCategory {
  // The first match wins, so "Failed to fetch video" counts as NETWORK and not as MEDIA.
  if (/ipc|invoke/i.test(message)) return 'IPC';
  if (/network|fetch/i.test(message)) return 'NETWORK';
  return /media|video/i.test(message) ? 'MEDIA' : 'UNKNOWN';
}

export function handleUnhandledRejection(
  event: Pick<PromiseRejectionEvent, 'reason' | 'preventDefault'>,
): void {
  event.preventDefault();
  // Asked before this rejection is recorded, so the one that opens the breaker is still logged,
  // with circuitState OPEN. With the defaults that is the fifth in a minute, and the next ten
  // seconds stay silent.
  if (!globalRejectionBreaker.shouldAllow()) return;

  const reason: unknown = event.reason;
  const text = isRecord(reason) ? reason.message : reason;
  const message = typeof text === 'string' && text ? text : 'Operation failed';
  const category = categorizeRejection(message);

  globalRejectionBreaker.recordError(category);
  logger.error('Unhandled promise rejection:', reason, { circuitState: globalRejectionBreaker.getState() });
  if (category === 'MEDIA') logger.error('Media load failed:', message);
}

export function installGlobalErrorHandlers(): void {
  window.addEventListener('error', ({ error, message, filename, lineno, colno }) =>
    logger.error('Uncaught error:', error, { message, filename, lineno, colno }),
  );
  window.addEventListener('unhandledrejection', handleUnhandledRejection);
}
