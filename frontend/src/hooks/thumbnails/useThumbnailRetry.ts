/*
 * Drives one `Attempt` object through loading, waiting and giving up. The image's handlers only
 * set `awaiting`; the effect sees the new object, starts the timer or the remedy, and `moveOn`
 * writes the result as the next attempt. A higher `reloads` changes the address, which makes the
 * element load again.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import {
  applyRemedy,
  type Remedy,
  type RemedyOptions,
  type ThumbnailErrorState,
} from '@/services/thumbnails/pictureRemedy';
import { type FadeOptions, useImageFadeIn } from './useImageFadeIn';

interface RetryOptions extends RemedyOptions, FadeOptions {
  maxRetries?: number;
  /** Milliseconds. */
  initialRetryDelay?: number;
  backoffMultiplier?: number;
  onRetry?(retryNumber: number, errorState: 'TRANSIENT_ERROR'): void;
}

interface Attempt {
  url: string | undefined;
  retryCount: number;
  /** Goes into the address, to get past the cache. */
  reloads: number;
  /**
   * Unset while a picture loads, is shown or has been given up.
   */
  awaiting?: 'retry' | 'remedy';
  /** Whether the remedy is the last resort after the retries, rather than one that the caller asked for. */
  isLastResort?: boolean;
  /**
   * What the last remedy answered, handed to `applyRemedy` if another is needed.
   */
  remedy?: Remedy;
  errorState?: ThumbnailErrorState;
}

export type ThumbnailRetry = ReturnType<typeof useThumbnailRetry>;

const firstAttempt = (url: string | undefined): Attempt => ({ url, retryCount: 0, reloads: 0 });

function addressOf({ url, reloads }: Attempt): string | undefined {
  if (!url || reloads === 0 || /^(data|blob):/.test(url)) return url;
  return `${url}${url.includes('?') ? '&' : '?'}v=${reloads}`;
}

/** Loads a picture again with growing waits, and has a preset's picture retaken when that does not help. */
export function useThumbnailRetry(
  presetId: string | undefined,
  url: string | undefined,
  options: RetryOptions = {},
) {
  const { maxRetries = 3, initialRetryDelay = 1000, backoffMultiplier = 2 } = options;
  const [attempt, setAttempt] = useState(() => firstAttempt(url));
  // Set while rendering, so that no count or error of the old url reaches the screen.
  if (attempt.url !== url) setAttempt(firstAttempt(url));

  const fade = useImageFadeIn(url, options);

  const proceed = useEffectEvent((from: Attempt) => {
    const { awaiting, retryCount, remedy, isLastResort } = from;
    const reloads = from.reloads + 1;
    // A remedy cannot be cancelled, so its outcome counts only if the attempt it started from is
    // still the current one.
    const moveOn = (changes: Partial<Attempt>) =>
      setAttempt((current) => (current === from ? { ...from, awaiting: undefined, ...changes } : current));

    if (awaiting === 'remedy') {
      void applyRemedy(presetId, remedy, options).then((outcome) => {
        if ('remedy' in outcome) moveOn({ ...outcome, reloads });
        else moveOn(isLastResort ? { errorState: 'PERMANENT_ERROR' } : outcome);
      });
    }
    if (awaiting !== 'retry') return;

    options.onRetry?.(retryCount + 1, 'TRANSIENT_ERROR');
    // By default 1000, 2000 and 4000 ms, for a `retryCount` of 0, 1 and 2.
    const delayMs = initialRetryDelay * backoffMultiplier ** retryCount;
    const timer = setTimeout(() => moveOn({ reloads, retryCount: retryCount + 1 }), delayMs);
    return () => clearTimeout(timer);
  });
  useEffect(() => proceed(attempt), [attempt]);

  return {
    ...fade,
    /** In scheme form. */
    currentUrl: addressOf(attempt),
    isRetrying: attempt.awaiting === 'retry',
    isRegenerating: attempt.awaiting === 'remedy',
    errorState: attempt.errorState,
    retryCount: attempt.retryCount,
    maxRetries,

    handleImageLoad(): void {
      // The counts start afresh but `reloads` stays, or the address would change and load the
      // picture a second time.
      setAttempt((current) => ({ ...firstAttempt(url), reloads: current.reloads }));
      fade.handleImageLoad();
    },

    handleImageError(): void {
      setAttempt((current) => {
        // A further error during a wait, or after giving up, must not start anything.
        if (current.awaiting || current.errorState) return current;
        if (current.retryCount < maxRetries) return { ...current, awaiting: 'retry' };
        return { ...current, awaiting: 'remedy', isLastResort: true };
      });
    },

    triggerRegeneration(): void {
      setAttempt(({ reloads }) => ({ ...firstAttempt(url), reloads, awaiting: 'remedy' }));
    },

    reset(): void {
      setAttempt(firstAttempt(url));
      fade.reset();
    },
  };
}
