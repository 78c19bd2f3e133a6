import { isUsablePreset, slideUsesPreset } from '@shared/presets/library/effectivePreset';
import { onShowChange } from '@/services/live/show';
import { checkMediaFile } from '@/services/media/checkMediaFile';
import { refreshPresetsWhenFree } from '@/services/presets/refreshPresetsWhenFree';
import { useAccountStore } from '@/stores/account/accountStore';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { createRendererLogger } from '@/utils/logger';

const PASS_INTERVAL_MS = 30 * 60_000;

const logger = createRendererLogger('StoreLibrary');

const noteNotShown = (error: unknown) => logger.warn('The changes could not be shown:', error);

/** A lost video or photo that is back is wanted at once, also while the designs wait for the end of a show. */
async function showMedia(): Promise<void> {
  const { getState } = useUnifiedStore;
  await getState().media.loadFromDisk();
  await Promise.all(
    getState()
      .media.items.filter(({ broken }) => broken)
      .map(checkMediaFile),
  );
}

/** What the service names and this computer lacks, and was not deleted here. The store may have it. */
function unknownDesigns(): string[] {
  const { catalog, deletedStoreIds, isInitialized } = usePresetStore.getState();
  if (!isInitialized) return [];

  const slides = [...useUnifiedStore.getState().timeline.slides.values()].filter(slideUsesPreset);
  return [...new Set(slides.map(({ presetId }) => presetId))].filter(
    (id) => !isUsablePreset(catalog, id) && !deletedStoreIds.includes(id),
  );
}

async function runPass(): Promise<void> {
  try {
    const { downloaded, skipped, refreshed, repaired, flagged, errors } =
      await window.appAPI.store.syncLibrary(unknownDesigns());
    if (downloaded > 0) logger.info('Library sync downloaded presets', { downloaded, skipped });
    if (errors.length > 0) logger.warn('Library sync errors', { count: errors.length });

    if (downloaded + refreshed + repaired + flagged === 0) return;
    // The next pass waits for neither.
    refreshPresetsWhenFree().catch(noteNotShown);
    showMedia().catch(noteNotShown);
  } catch (error) {
    logger.warn('Library sync failed:', error);
  }
}

/** Whoever is signed in and online, once the main process has their token. */
function syncableUser(): string | undefined {
  const { authStatus, firebaseUser, sessionIdTokenSentToMain } = useAccountStore.getState();
  const isReady =
    authStatus === 'ready' && sessionIdTokenSentToMain && useOnlineStatusStore.getState().isOnline;
  return isReady ? firebaseUser?.uid : undefined;
}

/**
 * Fetches the designs of the store that the service names, as one from another computer may, and those that the operator
 * has collected on the web, and brings the installed ones up to date: at once, and every half hour from then on. Answers
 * its clean-up.
 */
export function keepStoreLibrarySynced(): () => void {
  let user: string | undefined;
  let timer: ReturnType<typeof setInterval> | undefined;
  let passes = Promise.resolve();
  let unknown: string[] = [];

  const startPass = () => {
    passes = passes.then(runPass);
  };

  function follow(): void {
    const next = syncableUser();
    if (next === user) return;

    user = next;
    clearInterval(timer);
    if (!next) return;

    startPass();
    timer = setInterval(startPass, PASS_INTERVAL_MS);
  }

  function followService(): void {
    const before = unknown;
    unknown = unknownDesigns();
    if (user && unknown.some((id) => !before.includes(id))) startPass();
  }

  // A show holds the rest of a pass back.
  function catchUp(isShowUnderWay: boolean): void {
    if (user && !isShowUnderWay) startPass();
  }

  follow();
  const subscriptions = [
    useAccountStore.subscribe(follow),
    useOnlineStatusStore.subscribe(follow),
    onShowChange(catchUp),
    useUnifiedStore.subscribe((state) => state.timeline.slides, followService),
    usePresetStore.subscribe(followService),
  ];
  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
    clearInterval(timer);
  };
}
