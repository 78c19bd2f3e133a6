import type { SlideV3 } from '@shared/timeline/slide';
import { useEffect, useMemo, useState } from 'react';
import { bibleTextService, type VerseRecord } from '@/services/bible/bibleTextService';
import { canBeFetched, wordsFor } from '@/services/bible/missingWords';

const NO_VERSES: { address?: string; verses: readonly VerseRecord[] } = { verses: [] };

/**
 * A deck of the library that came from another computer lacks the words of its licensed verses until it is in the service.
 * Whoever opens it before then sees them all the same, and nothing is stored.
 */
export function useSlideWords(slide: SlideV3): SlideV3 {
  const { ref = '', version } = slide;
  const isMissing = canBeFetched(slide);
  const address = `${ref} ${version}`;
  const [found, setFound] = useState(NO_VERSES);

  useEffect(() => {
    if (!isMissing) return;

    let isShown = true;
    void bibleTextService.fetchPassageVerses(ref, { translation: version }).then((result) => {
      if (isShown && result.ok) setFound({ address, verses: result.verse });
    });
    return () => {
      isShown = false;
    };
  }, [isMissing, ref, version, address]);

  return useMemo(() => {
    const words = isMissing && found.address === address && wordsFor(slide, found.verses);
    return words ? { ...slide, ...words, textOmitted: undefined } : slide;
  }, [slide, isMissing, found, address]);
}
