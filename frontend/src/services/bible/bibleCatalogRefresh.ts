import { DEFAULT_BIBLE_CODE } from '@shared/bible/translation';
import { getTranslation, useBibleStore } from '@/stores/bible/bibleStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

const FRESH_FOR_MS = 5 * 60_000;
const FOCUSED_REFRESH_INTERVAL_MS = 15 * 60_000;

let running: Promise<void> | null = null;

/** Reads the catalogue again, or joins the reading that is under way. */
export function refreshBibleCatalog(): Promise<void> {
  running ??= refresh().finally(() => {
    running = null;
    useBibleStore.setState({ isCatalogLoading: false });
  });
  return running;
}

export function refreshBibleCatalogIfStale(): Promise<void> {
  const { lastRefreshAt } = useBibleStore.getState();
  const isFresh = lastRefreshAt !== null && Date.now() - lastRefreshAt < FRESH_FOR_MS;
  return running ?? (isFresh ? Promise.resolve() : refreshBibleCatalog());
}

async function refresh(): Promise<void> {
  useBibleStore.setState({ isCatalogLoading: true });
  await useBibleStore.getState().fetchVersions();
  if (useBibleStore.getState().localStatus === 'error') return;

  useBibleStore.setState({ lastRefreshAt: Date.now() });
  replaceMissingSelection();
}

/** A translation whose file has gone must not leave the Bible tab with nothing to show. */
function replaceMissingSelection(): void {
  const { selectedVersion, setSelectedVersion } = useUnifiedStore.getState().bible;
  const usable =
    getTranslation(selectedVersion) ??
    getTranslation(DEFAULT_BIBLE_CODE) ??
    useBibleStore.getState().translations[0];
  if (usable && usable.code !== selectedVersion) setSelectedVersion(usable.code);
}

let stopScheduling: (() => void) | undefined;

/** Reads the catalogue and keeps it current for the life of the page. */
export function initializeBibleStore(): Promise<void> {
  stopScheduling?.();

  const refreshIfFocused = () => {
    if (document.hasFocus()) void refreshBibleCatalogIfStale();
  };
  const interval = setInterval(refreshIfFocused, FOCUSED_REFRESH_INTERVAL_MS);
  window.addEventListener('focus', refreshIfFocused);

  // A reading that is already under way may have missed the change.
  const unsubscribe = window.appAPI.bible.onCatalogChanged(async () => {
    await running;
    await refreshBibleCatalog();
  });

  stopScheduling = () => {
    clearInterval(interval);
    window.removeEventListener('focus', refreshIfFocused);
    unsubscribe();
  };
  return refreshBibleCatalogIfStale();
}
