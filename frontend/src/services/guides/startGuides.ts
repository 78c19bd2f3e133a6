import { openUnasked } from '@/services/live/deferWhileLive';
import { useAccountStore } from '@/stores/account/accountStore';
import { useGuideStore } from '@/stores/guides/guideStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { enqueueBootGuides } from './bootGuides';

const SETTLE_MS = 1500;

function isWorkspaceUsable(): boolean {
  const { authStatus, selectedSeat } = useAccountStore.getState();
  const isSomebodyHere = authStatus === 'guest' || (authStatus === 'ready' && selectedSeat !== null);
  return isSomebodyHere && useUnifiedStore.getState().init.status === 'ready';
}

/**
 * Has the guides begin once the workspace has been usable for a moment, and takes them away with it: the next operator
 * is asked for themselves.
 */
export function startGuides(): () => void {
  const end = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let stopWaiting = () => {};

  function begin(): void {
    stopFollowing();
    let isHeldBack = true;
    stopWaiting = openUnasked(() => {
      isHeldBack = false;
      void enqueueBootGuides(end.signal);
    });
    // What the operator asks for in the meantime need not wait for the end of the show.
    if (isHeldBack) useGuideStore.getState().setAppReady();
  }

  function follow(): void {
    if (!isWorkspaceUsable()) {
      clearTimeout(timer);
      timer = undefined;
    } else timer ??= setTimeout(begin, SETTLE_MS);
  }

  const subscriptions = [
    useAccountStore.subscribe(follow),
    useUnifiedStore.subscribe(({ init }) => init.status, follow),
  ];
  const stopFollowing = () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
  follow();

  return () => {
    stopFollowing();
    clearTimeout(timer);
    stopWaiting();
    end.abort();
    useGuideStore.getState().clearAll();
  };
}
