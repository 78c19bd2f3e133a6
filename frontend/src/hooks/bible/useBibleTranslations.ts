import { sameTranslationCode } from '@shared/bible/translation';
import { refreshBibleCatalog } from '@/services/bible/bibleCatalogRefresh';
import { useBibleStore } from '@/stores/bible/bibleStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** The translations for pickers; `house` is the one that the church works in. */
export function useBibleTranslations() {
  const { translations, localStatus, isCatalogLoading, lastRefreshAt } = useBibleStore();
  const { selectedVersion, setSelectedVersion } = useUnifiedStore((state) => state.bible);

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
