import { ensurePronunciations } from '@shared/song/phonetics/pronunciation';
import { useEffect } from 'react';
import { isPresentingLive } from '@/services/live/isPresentingLive';
import { createRendererLogger } from '@/utils/logger';

const log = createRendererLogger('Pronunciations');

/** Loads the lyric editor's dictionary ahead of time, but leaves the page to the slides during a service. */
export function usePronunciationPrefetch(): void {
  useEffect(() => {
    if (isPresentingLive()) return;

    ensurePronunciations().catch((error: unknown) =>
      log.warn('Pronunciation prefetch failed; the song editor will load it itself', error),
    );
  }, []);
}
