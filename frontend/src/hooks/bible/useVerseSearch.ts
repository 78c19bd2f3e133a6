import { useEffect, useState } from 'react';
import { searchVerses, type VerseSearchResult } from '@/services/bible/verseSearch';
import { useBibleStore } from '@/stores/bible/bibleStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** The answer to the latest text. The one before it stays until then, so that typing never flickers. */
export function useVerseSearch(query: string): { query: string; result: VerseSearchResult } | null {
  const translation = useUnifiedStore((state) => state.bible.selectedVersion);
  // A new catalogue may bring the translation that was missing.
  const catalog = useBibleStore((state) => state.translations);
  const [answer, setAnswer] = useState<{ query: string; result: VerseSearchResult } | null>(null);

  useEffect(() => {
    let isCurrent = true;
    void searchVerses(query, translation).then((result) => isCurrent && setAnswer({ query, result }));

    return () => {
      isCurrent = false;
    };
  }, [query, translation, catalog]);

  return answer;
}
