import type { ShowState } from '@shared/controlLink/protocol';
import { useAccountStore } from '@/stores/account/accountStore';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';

/** As a controller shows it. Only a church that has signed in can have AutoPilot listen. */
export function autopilotState(): ShowState['autopilot'] {
  const canListen = window.appAPI.cloudSettings?.relayUrl && useAccountStore.getState().currentTeam;
  if (!canListen) return 'unavailable';
  return useAutopilotControlStore.getState().isListening ? 'listening' : 'idle';
}

/** Tells when that may have changed. */
export function watchAutopilotState(onChange: () => void): () => void {
  const subscriptions = [
    useAccountStore.subscribe((account, before) => account.currentTeam !== before.currentTeam && onChange()),
    useAutopilotControlStore.subscribe((now, before) => now.isListening !== before.isListening && onChange()),
  ];
  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}
