import { isShowUnderWay, onShowChange } from '@/services/live/show';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { reportLabelledError } from '@/utils/errorReporting';
import { isRefusal } from '../webApi';
import { type SeatHold, updatePresentingState } from './seatApi';

/** While the rest of the cloud can be reached. Otherwise the next connection tells. */
const RETRY_MS = 60_000;

const selectHasScreensOn = ({ outputs }: ReturnType<typeof useDisplaysStore.getState>) =>
  outputs.some(({ enabled }) => enabled);

/**
 * Keeps the service told whether this computer holds a show, since nobody may take its seat meanwhile. Screens that were
 * merely left on hold none, and whoever turns them off lets the seat go at once.
 */
export function reportPresenting(hold: SeatHold) {
  /** A new claim counts as not presenting. Null when it is not known what the service believes. */
  let told: boolean | null = false;
  let retryTimer: ReturnType<typeof setTimeout> | undefined;
  let isTelling = false;
  let isStopped = false;

  async function tell(): Promise<void> {
    if (isTelling) return;

    clearTimeout(retryTimer);
    isTelling = true;
    try {
      // One at a time, so that the latest state arrives last.
      for (let now = isPresenting(); now !== told; now = isPresenting()) {
        await updatePresentingState(hold, now);
        told = now;
      }
    } catch (error) {
      reportLabelledError('useCompanionSync.updatePresenting', error);
      told = null;
      const { isOnline } = useOnlineStatusStore.getState();
      if (isOnline && !isStopped && !isRefusal(error)) retryTimer = setTimeout(tell, RETRY_MS);
    } finally {
      isTelling = false;
    }
  }

  /** A seat that was left is not presented from. */
  function isPresenting(): boolean {
    return !isStopped && isShowUnderWay() && selectHasScreensOn(useDisplaysStore.getState());
  }

  const subscriptions = [
    useDisplaysStore.subscribe(selectHasScreensOn, () => void tell()),
    onShowChange(() => void tell()),
  ];
  void tell();

  return {
    /** Tells what could not be told before. */
    retry: () => void tell(),

    /** While the claim still stands, the service hears that the presenting has ended. */
    stop({ hasClaim }: { hasClaim: boolean }): void {
      for (const unsubscribe of subscriptions) unsubscribe();
      clearTimeout(retryTimer);
      isStopped = true;
      if (hasClaim) void tell();
    },
  };
}
