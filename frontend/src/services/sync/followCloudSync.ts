/*
 * Connects the main process's sync to the page's stores for as long as the page follows it. Most
 * facts come in twice over, as pushes and as one initial read, and go through the same function
 * into a store. In the other direction it reports the default designs and asks for waiting items
 * to be retried when the connection returns. The function it answers ends these subscriptions
 * together.
 */
import { type DefaultSlots, mapDefaultSlots, readDefaultSlot } from '@shared/presets/library/effectivePreset';
import type { LibraryLabelsSnapshot, LibrarySyncStatusSnapshot } from '@shared/sync/library';
import { shallow } from 'zustand/shallow';
import { applyLicensedTextRemoval } from '@/services/bible/applyLicensedTextRemoval';
import { notify } from '@/stores/notifications/notify';
import { usePresetStore } from '@/stores/presets/presetStore';
import { noteCloudActivity, useCloudSyncStatusStore } from '@/stores/sync/cloudSyncStatusStore';
import { useLibraryLabelsStore } from '@/stores/sync/libraryLabelsStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { createRendererLogger } from '@/utils/logger';
import { PAUSED_NOTICE } from '@/utils/sync/itemStatus';
import { followCloudTimeline } from './followCloudTimeline';
import { showLibraryChange } from './showLibraryChange';

const logger = createRendererLogger('CloudSync');

/**
 * Local ids are joined with their kind, so two items of different kinds may share an id. Statuses
 * and labels are looked up by this same key.
 */
const keyOf = ({ kind, localId }: { kind: string; localId: string }) => `${kind}:${localId}`;

/** Keeps the page in step with the main process's cloud sync. Answers its clean-up. */
export function followCloudSync(): () => void {
  const { librarySyncAPI: library, timelineSyncAPI: timeline } = window;
  const { setState } = useCloudSyncStatusStore;

  const subscriptions = [
    library.onLibraryChanged(showLibraryChange),
    follow('library status', library.onLibraryStatusChanged, library.getLibraryStatus, showItems),
    follow('library labels', library.onLibraryLabelsChanged, library.getLibraryLabels, showLabels),
    follow('activity', library.onSyncActivityChanged, library.getSyncActivity, noteCloudActivity),
    follow('sign-in state', library.onSyncAuthStatusChanged, library.getSyncAuthStatus, ({ authRequired }) =>
      setState({ authRequired }),
    ),
    follow('health', library.onSyncHealthChanged, library.getSyncHealth, (health) => setState({ health })),
    follow('timeline status', timeline.onTimelineStatusChanged, timeline.getTimelineStatus, (status) =>
      setState({ timeline: status }),
    ),
    follow(
      'Bible removal policy',
      window.appAPI.bible.onLicensedTextRemoval,
      window.appAPI.bible.getLicensedTextRemovalPolicy,
      applyLicensedTextRemoval,
    ),
    useOnlineStatusStore.subscribe(({ isOnline }, before) => {
      // Only the step from offline to online retries. Other changes in this store, while already
      // online, do nothing.
      if (isOnline && !before.isOnline) library.retryWaiting();
    }),
    followCloudTimeline(),
    tellDefaultDesigns(),
    warnOfPause(),
  ];
  return () => {
    // The pause warning may have ended its own subscription by now. Ending it again does no harm,
    // since the store merely removes a listener that is gone.
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}

/** A page that was reloaded has missed what was pushed, so it asks once. What is pushed meanwhile is newer. */
function follow<Fact>(
  name: string,
  subscribe: (listener: (fact: Fact) => void) => () => void,
  read: () => Promise<Fact>,
  show: (fact: Fact) => void,
): () => void {
  let isTold = false;
  // Subscribed before the read starts, so no push can fall between the two.
  const unsubscribe = subscribe((fact) => {
    isTold = true;
    show(fact);
  });

  read().then(
    (fact) => {
      // A read can answer with a state older than a push that overtook it, and showing it would
      // set the store back.
      if (!isTold) show(fact);
    },
    (error: unknown) => logger.warn(`Could not read the initial cloud sync ${name}`, error),
  );
  return unsubscribe;
}

function showItems({ items, ...status }: LibrarySyncStatusSnapshot): void {
  // The map is built anew from the snapshot, so an item that is no longer in it loses its status.
  useCloudSyncStatusStore.setState({ ...status, items: new Map(items.map((item) => [keyOf(item), item])) });
}

function showLabels({ labels, assignments }: LibraryLabelsSnapshot): void {
  useLibraryLabelsStore.setState({
    labels,
    labelIdsByItem: new Map(assignments.map((item) => [keyOf(item), item.labelIds])),
  });
}

function tellDefaultDesigns(): () => void {
  const slotsOf = (state: DefaultSlots) => mapDefaultSlots((kind) => readDefaultSlot(state, kind));
  const tell = (slots: DefaultSlots) => window.librarySyncAPI.reportDefaultDesigns(slots);
  // A subscription reports later changes only, so the slots of this moment are sent by hand.
  tell(slotsOf(usePresetStore.getState()));

  return usePresetStore.subscribe((now, before) => {
    const slots = slotsOf(now);
    // The preset store also changes for other reasons. Comparing the slots one by one keeps those
    // changes from being reported.
    if (!shallow(slots, slotsOf(before))) tell(slots);
  });
}

/** Once while the page is open. */
function warnOfPause(): () => void {
  // The initial health arrives through a promise, after this subscription is in place, so a pause
  // that began before the page opened is seen too.
  const unsubscribe = useCloudSyncStatusStore.subscribe(({ health }) => {
    if (!health.cloudLibraryPaused) return;

    // Ended before the notice is shown, so later store changes can't repeat it.
    unsubscribe();
    notify.warning(PAUSED_NOTICE.title, { id: 'cloud-library-paused', description: PAUSED_NOTICE.detail });
  });
  return unsubscribe;
}
