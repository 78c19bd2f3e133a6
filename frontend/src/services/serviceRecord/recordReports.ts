import { isFailure } from '@shared/bridge/contract';
import { createRendererLogger } from '@/utils/logger';

type Operation = 'append' | 'flush' | 'finalize' | 'finalizeStale';
type Failure = 'refused' | 'bridge-error' | 'timeout';

const REPORT_WINDOW_MS = 60_000;

const logger = createRendererLogger('ServiceRecord');

/** The operator is never troubled with a gap in the record: it costs a post at most. */
export function noteRecordFailure(operation: Operation, failure: Failure): void {
  const message = `The service record missed its ${operation} (${failure})`;
  logger.throttle(`${operation}:${failure}`, REPORT_WINDOW_MS, 'warn', message);
}

export function noteRecordResult(operation: Operation, reply: unknown): void {
  if (isFailure(reply)) noteRecordFailure(operation, 'refused');
}
