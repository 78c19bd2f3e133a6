/*
 * Mirrors the breaker in a banner. `update` runs on mount, on each notice from the breaker and
 * once a second while time is left; it reads the time afresh and either redraws the banner or
 * takes it away.
 */
import { useEffect } from 'react';
import type { ErrorCategory } from '@/services/errors/CircuitBreaker';
import { globalRejectionBreaker as breaker } from '@/services/errors/globalErrorHandlers';
import { notify } from '@/stores/notifications/notify';

const BANNER_ID = 'error-circuit';

const WORDING: Record<ErrorCategory, { title: string; description: string }> = {
  IPC: {
    title: 'Orvane is slow to answer',
    description: 'Several requests failed in a row. If this keeps happening, restart Orvane.',
  },
  NETWORK: {
    title: 'Connection trouble',
    description: 'Several things could not be fetched. Check your internet connection.',
  },
  MEDIA: {
    title: 'Some media would not load',
    description: 'Several pictures or videos failed. Check that their files are still there.',
  },
  UNKNOWN: {
    title: 'Something keeps going wrong',
    description: 'Several actions failed in a row. If this keeps happening, restart Orvane.',
  },
};

/** Shows a banner, counting down, for as long as the page's breaker is open. */
export function useErrorCircuitBanner(): void {
  useEffect(() => {
    let nextTick: ReturnType<typeof setTimeout> | undefined;

    function update() {
      // A notice can come between two ticks; without this, each would start a countdown of its
      // own.
      clearTimeout(nextTick);

      const leftMs = breaker.cooldownLeftMs();
      // No new tick is set here, so the countdown ends until the breaker gives notice again.
      if (leftMs === 0) return notify.dismissBanner(BANNER_ID);

      const { title, description } = WORDING[breaker.triggerCategory()];
      // Rounded up, so 1200 ms reads 2s and an open breaker never shows 0s.
      notify.banner(BANNER_ID, `${title} — ${Math.ceil(leftMs / 1000)}s`, {
        description,
        action: { label: 'Retry', onClick: () => breaker.reset() },
        // Otherwise the next tick would bring back a banner just dismissed.
        onDismiss: () => clearTimeout(nextTick),
      });
      nextTick = setTimeout(update, 1000);
    }

    update();
    const unsubscribe = breaker.subscribe(update);

    return () => {
      unsubscribe();
      clearTimeout(nextTick);
      notify.dismissBanner(BANNER_ID);
    };
  }, []);
}
