import type { Logger } from '../utils/logger';
import { type HandlerEntry, InvalidArgumentsError } from './handlerEntry';

const REJECTION_WINDOW_MS = 60_000;

/** For a channel that is called with every slide: a page at fault would fill the log with the same refusal. */
export function quietRejection(log: Logger, message: string): (entry: HandlerEntry) => HandlerEntry {
  return (entry) => {
    const { channel, onFailure } = entry;
    if (!onFailure) return entry;

    return {
      ...entry,
      onFailure(error) {
        if (!(error instanceof InvalidArgumentsError)) return onFailure(error);

        const details = { channel, reason: 'invalid-request' };
        log.throttle(`rejected:${channel}`, REJECTION_WINDOW_MS, 'warn', message, details);
        return { ok: false, success: false, error: error.message };
      },
    };
  };
}
