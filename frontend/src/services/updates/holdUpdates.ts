import { isShowUnderWay, onShowChange } from '@/services/live/show';
import { useCompanionStore } from '@/stores/account/companionStore';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';

function isServiceOn(): boolean {
  return (
    isShowUnderWay() ||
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
    onShowChange(follow),
    useAutopilotControlStore.subscribe(follow),
    useCompanionStore.subscribe(follow),
  ];
  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}
