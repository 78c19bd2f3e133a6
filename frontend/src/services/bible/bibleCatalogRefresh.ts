import { DEFAULT_BIBLE_CODE } from '@shared/bible/translation';
import { useAccountStore } from '@/stores/account/accountStore';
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
  const { fetchVersions, fetchOnlineVersions } = useBibleStore.getState();
  await Promise.all([fetchVersions(), fetchOnlineVersions()]);
  if (useBibleStore.getState().localStatus === 'error') return;

  useBibleStore.setState({ lastRefreshAt: Date.now() });
  replaceMissingSelection();
}

/** Answers once the translation is listed, and at the latest when all lists are read: the online one can take long. */
export async function whenTranslationListed(code: string): Promise<void> {
  const listed = Promise.withResolvers<void>();
  const unsubscribe = useBibleStore.subscribe(() => {
    if (getTranslation(code)) listed.resolve();
  });
  await Promise.race([refreshBibleCatalogIfStale(), listed.promise]);
  unsubscribe();
}

/**
 * A translation whose file has gone must not leave the Bible tab with nothing to show. One that may be online is kept:
 * the church would not notice that its words had changed.
 */
function replaceMissingSelection(): void {
  const { selectedVersion, setSelectedVersion } = useUnifiedStore.getState().bible;
  if (useBibleStore.getState().onlineStatus !== 'ready') return;

  const usable =
    getTranslation(selectedVersion) ??
    getTranslation(DEFAULT_BIBLE_CODE) ??
    useBibleStore.getState().translations[0];
  if (usable && usable.code !== selectedVersion) setSelectedVersion(usable.code);
}

/** What is being read was asked for by whoever was signed in before. */
async function refreshAfresh(): Promise<void> {
  await running;
  await refreshBibleCatalog();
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

  const subscriptions = [
    // A reading that is already under way may have missed the change.
    window.appAPI.bible.onCatalogChanged(() => void useBibleStore.getState().fetchVersions()),
    useAccountStore.subscribe(({ sessionIdTokenSentToMain: isSignedIn }, before) => {
      if (isSignedIn === before.sessionIdTokenSentToMain) return;
      if (isSignedIn) void refreshAfresh();
      else useBibleStore.getState().forgetOnlineVersions();
    }),
  ];

  stopScheduling = () => {
    clearInterval(interval);
    window.removeEventListener('focus', refreshIfFocused);
    for (const unsubscribe of subscriptions) unsubscribe();
  };
  return refreshBibleCatalogIfStale();
}
