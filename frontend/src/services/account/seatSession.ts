import { useCompanionStore } from '@/stores/account/companionStore';

/** Ends all that runs for this computer's seat. */
export function endSeatSession(): void {
  useCompanionStore.setState(useCompanionStore.getInitialState(), true);
}
