import { useCompanionStore } from '@/stores/account/companionStore';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { selectIsPresentingLive } from '@/stores/live/liveSelectors';
import { useUnifiedStore } from '@/stores/unifiedStore';

function isServiceOn(): boolean {
  return (
    selectIsPresentingLive(useUnifiedStore.getState()) ||
    useAutopilotControlStore.getState().isListening ||
    useCompanionStore.getState().devices.some(({ deviceType }) => deviceType === 'mobile')
  );
}

/** Keeps downloads of updates away from a service. */
export function holdUpdates(): () => void {
  let isHeld = false;

  function follow(): void {
    if (isServiceOn() === isHeld) return;
    isHeld = !isHeld;
    void window.appAPI.update.setSuppressed(isHeld);
  }

  follow();
  const subscriptions = [
    useUnifiedStore.subscribe(selectIsPresentingLive, follow),
    useAutopilotControlStore.subscribe(follow),
    useCompanionStore.subscribe(follow),
  ];
  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}
