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
  // The main process may still hold back for a page that has died since.
  let isHeld: boolean | null = null;

  function follow(): void {
    const isOn = isServiceOn();
    if (isOn === isHeld) return;
    isHeld = isOn;
    void window.appAPI.update.setSuppressed(isOn);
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
