import { createRendererLogger } from '@/utils/logger';

const JITTER = 0.2;
const WARNING_WINDOW_MS = 60_000;

const logger = createRendererLogger('ResilientSubscription');

interface SubscriptionOptions {
  /** For the log. */
  name: string;
  /** Attaches a listener and answers its clean-up. */
  attach(report: { onError(error: unknown): void; onPayload(): void }): Promise<() => void>;
  baseDelayMs?: number;
  maxDelayMs?: number;
}

export interface ResilientSubscription {
  /** Settles once the first attach has been tried. */
  ready: Promise<void>;
  stop(): void;
}

function detachQuietly(detach: (() => void) | null): void {
  try {
    detach?.();
  } catch {
    // A listener that has failed may refuse to be detached.
  }
}

/** Keeps a realtime listener attached: after an error it waits, longer each time, and attaches it again. */
export function createResilientSubscription({
  name,
  attach,
  baseDelayMs = 1000,
  maxDelayMs = 60_000,
}: SubscriptionOptions): ResilientSubscription {
  let stopped = false;
  let attempt = 0;
  let current: object | null = null;
  let detach: (() => void) | null = null;
  let retryTimer: ReturnType<typeof setTimeout> | null = null;

  function release(): void {
    const ended = detach;
    current = null;
    detach = null;
    detachQuietly(ended);
  }

  function retryLater(): void {
    logger.throttle(name, WARNING_WINDOW_MS, 'warn', 'Realtime listener error — re-subscribing', {
      name,
      attempt,
    });
    release();

    const delay = Math.min(baseDelayMs * 2 ** attempt, maxDelayMs);
    const jitter = delay * JITTER * (Math.random() * 2 - 1);
    attempt += 1;
    retryTimer = setTimeout(attachListener, Math.max(0, Math.round(delay + jitter)));
  }

  async function attachListener(): Promise<void> {
    if (stopped) return;

    retryTimer = null;
    // What a listener still reports after it was given up concerns nobody.
    const attachment = {};
    current = attachment;
    const onError = () => {
      if (current === attachment) retryLater();
    };
    let heard = false;
    const onPayload = () => {
      if (heard || current !== attachment) return;
      heard = true;
      attempt = 0;
      logger.debug('Realtime listener attached', { name });
    };

    try {
      const attached = await attach({ onError, onPayload });
      if (current === attachment) detach = attached;
      else detachQuietly(attached);
    } catch {
      onError();
    }
  }

  return {
    ready: attachListener(),

    stop() {
      stopped = true;
      if (retryTimer !== null) clearTimeout(retryTimer);
      release();
    },
  };
}
