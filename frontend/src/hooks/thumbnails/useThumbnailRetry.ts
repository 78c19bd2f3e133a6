import type { PresetDocument } from '@shared/presets/document';
import { presetIdOfThumbnailUrl } from '@shared/thumbnails/addresses';
import { useEffect, useEffectEvent, useState } from 'react';
import { captureAndPersistThumbnail } from '@/services/thumbnails/presetPictures';
import { useImageFadeIn } from './useImageFadeIn';

const MAX_RETRIES = 3;
const FIRST_RETRY_DELAY_MS = 1000;

/** Each is tried once, so that a file that is there but cannot be decoded is not asked for without end. */
type Remedy = 'reloaded' | 'retaken';

interface Attempt {
  url: string | undefined;
  phase: 'loading' | 'retrying' | 'regenerating' | 'failed';
  retryCount: number;
  /** Goes into the address, to get past the cache. */
  reloads: number;
  remedy?: Remedy;
}

export type ThumbnailRetry = ReturnType<typeof useThumbnailRetry>;

const firstAttempt = (url: string | undefined): Attempt => ({
  url,
  phase: 'loading',
  retryCount: 0,
  reloads: 0,
});

function addressOf({ url, reloads }: Attempt): string | undefined {
  if (!url || reloads === 0 || /^(data|blob):/.test(url)) return url;
  return `${url}${url.includes('?') ? '&' : '?'}v=${reloads}`;
}

async function findRemedy(
  { url, remedy }: Attempt,
  preset: PresetDocument | undefined,
): Promise<Remedy | undefined> {
  const presetId = presetIdOfThumbnailUrl(url);
  if (!presetId || remedy === 'retaken') return undefined;

  const check = await window.appAPI.presets.checkThumbnail(presetId);
  if (!check.success) return undefined;
  if (!check.needsRegen && !remedy) return 'reloaded';

  return preset && (await captureAndPersistThumbnail(presetId, preset, { force: true }))
    ? 'retaken'
    : undefined;
}

/** Loads a picture again with growing waits, and has a preset's picture retaken when that does not help. */
export function useThumbnailRetry(url: string | undefined, preset?: PresetDocument) {
  const [attempt, setAttempt] = useState(() => firstAttempt(url));
  if (attempt.url !== url) setAttempt(firstAttempt(url));

  const fade = useImageFadeIn(url);
  const regenerate = useEffectEvent(() => findRemedy(attempt, preset).catch(() => undefined));

  useEffect(() => {
    const moveOn = (changes: Partial<Attempt>) =>
      setAttempt((current) => (current === attempt ? { ...attempt, ...changes } : current));
    const reload = { phase: 'loading', reloads: attempt.reloads + 1 } as const;

    if (attempt.phase === 'regenerating') {
      void regenerate().then((remedy) => moveOn(remedy ? { ...reload, remedy } : { phase: 'failed' }));
    }
    if (attempt.phase !== 'retrying') return;

    const delayMs = FIRST_RETRY_DELAY_MS * 2 ** attempt.retryCount;
    const timer = setTimeout(() => moveOn({ ...reload, retryCount: attempt.retryCount + 1 }), delayMs);
    return () => clearTimeout(timer);
  }, [attempt]);

  return {
    ...fade,
    /** In scheme form. */
    currentUrl: addressOf(attempt),
    phase: attempt.phase,
    retryCount: attempt.retryCount,
    maxRetries: MAX_RETRIES,

    handleImageLoad(): void {
      setAttempt((current) => ({ ...firstAttempt(url), reloads: current.reloads }));
      fade.handleImageLoad();
    },

    handleImageError(): void {
      setAttempt((current) => {
        if (current.phase !== 'loading') return current;
        return { ...current, phase: current.retryCount < MAX_RETRIES ? 'retrying' : 'regenerating' };
      });
    },
  };
}
