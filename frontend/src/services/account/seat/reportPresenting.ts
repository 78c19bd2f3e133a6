import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { reportLabelledError } from '@/utils/errorReporting';
import { type SeatHold, updatePresentingState } from './seatApi';

const selectIsPresenting = ({ outputs }: ReturnType<typeof useDisplaysStore.getState>) =>
  outputs.some(({ enabled }) => enabled);

/** Keeps the service told whether this computer has its screens on, since nobody may take its seat meanwhile. */
export function reportPresenting(hold: SeatHold) {
  /** A new claim counts as not presenting. */
  let told = false;
  let isTelling = false;
  let isStopped = false;

  async function tell(): Promise<void> {
    if (isTelling) return;

    isTelling = true;
    try {
      // One at a time, so that the latest state arrives last.
      for (let now = isPresenting(); now !== told; now = isPresenting()) {
        await updatePresentingState(hold, now);
        told = now;
      }
    } catch (error) {
      reportLabelledError('useCompanionSync.updatePresenting', error);
    } finally {
      isTelling = false;
    }
  }

  /** A seat that was left is not presented from. */
  function isPresenting(): boolean {
    return !isStopped && selectIsPresenting(useDisplaysStore.getState());
  }

  const stopWatching = useDisplaysStore.subscribe(selectIsPresenting, () => void tell());
  void tell();

  return {
    /** Tells what could not be told before. */
    retry: () => void tell(),

    /** While the claim still stands, the service hears that the presenting has ended. */
    stop({ hasClaim }: { hasClaim: boolean }): void {
      stopWatching();
      isStopped = true;
      if (hasClaim) void tell();
    },
  };
}
