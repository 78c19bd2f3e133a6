import { useCallback, useEffect, useState } from 'react';
import { refreshBibleCatalog } from '@/services/bible/bibleCatalogRefresh';
import { searchVerses, type VerseSearchResult } from '@/services/bible/verseSearch';
import { getTranslation, useBibleStore } from '@/stores/bible/bibleStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';

/** A publisher need not hear of every key that is pressed. */
const ONLINE_DELAY_MS = 300;

/** An answer older than this no longer stands for the text that was typed. */
const SLOW_AFTER_MS = 1000;

interface Answer {
  query: string;
  result: VerseSearchResult;
}

/**
 * The answer to the latest text. The one before it stays until then, unless that takes long: then it is "waiting".
 * A translation that is online is asked again when the network comes back.
 */
export function useVerseSearch(query: string) {
  const translation = useUnifiedStore((state) => state.bible.selectedVersion);
  // A new catalogue may bring the translation that was missing.
  const source = useBibleStore(() => getTranslation(translation)?.source);
  const [answer, setAnswer] = useState<Answer | 'waiting' | null>(null);
  const [attempt, setAttempt] = useState(0);
  const searchAgain = useCallback(() => setAttempt((before) => before + 1), []);

  useEffect(
    () =>
      useOnlineStatusStore.subscribe(({ isOnline }, before) => {
        if (isOnline && !before.isOnline) searchAgain();
      }),
    [searchAgain],
  );

  useEffect(() => {
    let isCurrent = true;
    let slowTimer: ReturnType<typeof setTimeout> | undefined;

    async function search() {
      slowTimer = setTimeout(() => setAnswer('waiting'), SLOW_AFTER_MS);
      const result = await searchVerses(query, translation);
      clearTimeout(slowTimer);
      if (isCurrent) setAnswer({ query, result });
    }

    const isOnline = source === 'online';
    const timer = isOnline ? setTimeout(search, ONLINE_DELAY_MS) : undefined;
    if (!isOnline) void search();

    return () => {
      isCurrent = false;
      clearTimeout(timer);
      clearTimeout(slowTimer);
    };
  }, [query, translation, source, attempt]);

  /** Reads the list of translations first: what is missing may be the translation. */
  const retry = useCallback(() => void refreshBibleCatalog().then(searchAgain), [searchAgain]);
  return { answer, retry };
}
