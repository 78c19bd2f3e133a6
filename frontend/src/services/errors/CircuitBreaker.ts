/*
 * Counts failures in a sliding time window and answers whether more should be let through. The
 * state is worked out from the time of opening and the clock whenever it is asked for, so no timer
 * runs, and listeners are not told when a cool-down ends. The breaker blocks nothing by itself: a
 * caller asks shouldAllow first and then reports how it went through recordError or recordSuccess.
 */
import { createRendererLogger } from '@/utils/logger';

const ERROR_CATEGORIES = ['IPC', 'NETWORK', 'MEDIA', 'UNKNOWN'] as const;
export type ErrorCategory = (typeof ERROR_CATEGORIES)[number];

type BreakerState = 'CLOSED' | 'OPEN' | 'HALF_OPEN';

interface BreakerConfig {
  name: string;
  threshold: number;
  windowMs: number;
  cooldownMs: number;
  onOpen?(category: ErrorCategory): void;
  onClose?(category: ErrorCategory): void;
}

const DEFAULTS = { threshold: 5, windowMs: 60_000, cooldownMs: 10_000 };

const logger = createRendererLogger('CircuitBreaker');

/** Opens when errors pile up, refuses them for a while, and then lets them through on trial. */
export class CircuitBreaker {
  private errors: Array<{ timestamp: number; category: ErrorCategory }> = [];
  private lastOpenedAt: number | null = null;
  private readonly listeners = new Set<() => void>();

  private readonly config: BreakerConfig;

  constructor(config: Partial<BreakerConfig> & { name: string }) {
    this.config = { ...DEFAULTS, ...config };
  }

  getState(): BreakerState {
    if (this.lastOpenedAt === null) return 'CLOSED';
    return this.cooldownLeftMs() > 0 ? 'OPEN' : 'HALF_OPEN';
  }

  shouldAllow(): boolean {
    return this.getState() !== 'OPEN';
  }

  cooldownLeftMs(): number {
    return this.lastOpenedAt === null
      ? 0
      : Math.max(0, this.lastOpenedAt + this.config.cooldownMs - Date.now());
  }

  /** The category with the most recent errors; of equals, the first in `ERROR_CATEGORIES`. */
  triggerCategory(): ErrorCategory {
    const errors = this.recentErrors();
    if (errors.length === 0) return 'UNKNOWN';

    const count = (category: ErrorCategory) => errors.filter((error) => error.category === category).length;
    return ERROR_CATEGORIES.reduce((most, category) => (count(category) > count(most) ? category : most));
  }

  recordError(category: ErrorCategory): void {
    this.errors = [...this.recentErrors(), { timestamp: Date.now(), category }];

    const state = this.getState();
    // While OPEN, an error is kept but does not move lastOpenedAt, so a steady stream of errors
    // cannot lengthen the cool-down. On trial, a single error opens the breaker again, whatever
    // the count. With the defaults, the fifth error within 60 seconds opens a closed one.
    if (state === 'HALF_OPEN' || (state === 'CLOSED' && this.errors.length >= this.config.threshold)) {
      this.lastOpenedAt = Date.now();
      logger.warn(`Circuit OPENED (${this.config.name})`, { category, errors: this.errors.length });
      this.config.onOpen?.(category);
    }
    this.notify();
  }

  /** Ends the trial that follows a cool-down. At any other time a success says nothing. */
  recordSuccess(category: ErrorCategory): void {
    if (this.getState() !== 'HALF_OPEN') return;

    // Resets before the callback, so that onClose already finds the state CLOSED.
    this.reset();
    this.config.onClose?.(category);
  }

  reset(): void {
    this.errors = [];
    this.lastOpenedAt = null;
    this.notify();
  }

  subscribe(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  private recentErrors() {
    return this.errors.filter(({ timestamp }) => timestamp > Date.now() - this.config.windowMs);
  }

  private notify(): void {
    // Goes through a copy, so that listeners may subscribe or unsubscribe while they are being
    // called. One that throws does not keep the rest from hearing.
    for (const listener of [...this.listeners]) {
      try {
        listener();
      } catch (error) {
        logger.error('Circuit breaker listener threw', error);
      }
    }
  }
}
