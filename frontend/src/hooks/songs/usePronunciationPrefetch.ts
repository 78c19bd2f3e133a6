import { ensurePronunciations } from '@shared/song/phonetics/pronunciation';
import { useEffect } from 'react';
import { createRendererLogger } from '@/utils/logger';
import { isPresentingLive } from '../live/useIsPresentingLive';

const log = createRendererLogger('Pronunciations');

/** Loads the lyric editor's dictionary ahead of time, but not during a service: reading it stalls the page. */
export function usePronunciationPrefetch(): void {
  useEffect(() => {
    if (isPresentingLive()) return;

    ensurePronunciations().catch((error: unknown) =>
      log.warn('Pronunciation prefetch failed; the song editor will load it itself', error),
    );
  }, []);
}
