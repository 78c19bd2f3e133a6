/*
 * Joins the list of translations with the church's own choices of version and pins, and passes on
 * the catalogue's state and actions.
 */
import { sameTranslationCode } from '@shared/bible/translation';
import { useMemo } from 'react';
import { refreshBibleCatalog } from '@/services/bible/bibleCatalogRefresh';
import { useBibleStore } from '@/stores/bible/bibleStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** The translations for pickers, pinned ones first among those online; `house` is the one that the church works in. */
export function useBibleTranslations() {
  const { translations: listed, localStatus, isCatalogLoading, lastRefreshAt } = useBibleStore();
  const { selectedVersion, setSelectedVersion, pinnedVersions } = useUnifiedStore((state) => state.bible);

  const translations = useMemo(() => {
    // Local ones rank 0 whether pinned or not, pinned online ones 1 and the others 2.
    const rankOf = ({ code, source }: (typeof listed)[number]) =>
      source === 'local' ? 0 : pinnedVersions.includes(code) ? 1 : 2;
    // The sort is stable, so within a rank the listed order stays, and it works on a copy, so the
    // store's array is left as it was.
    return listed.toSorted((a, b) => rankOf(a) - rankOf(b));
  }, [listed, pinnedVersions]);

  return {
    translations,
    house: translations.find(({ code }) => sameTranslationCode(code, selectedVersion)),
    select: setSelectedVersion,
    status: localStatus,
    isCatalogLoading,
    lastRefreshAt: lastRefreshAt === null ? null : new Date(lastRefreshAt),
    refresh: refreshBibleCatalog,
  };
}
