import { create } from 'zustand';
import type { SeatDevice } from './seatDevices';

interface CompanionState {
  /** All that are connected to the seat, this computer among them. */
  devices: readonly SeatDevice[];
  /** Whether a phone lends its microphone. */
  hasMobileMicPresence: boolean;
  activeMicDeviceName: string | null;
  /** The last that lent its microphone, also when it is gone. */
  lastKnownMobileName: string | null;
  /** This computer's live claim on its seat. */
  connectionId: string | null;
  /** Another computer has taken the seat, and this one leaves it as soon as its screens can spare it. */
  isEjected: boolean;
}

/** This computer's part in its seat's session. */
export const useCompanionStore = create<CompanionState>(() => ({
  devices: [],
  hasMobileMicPresence: false,
  activeMicDeviceName: null,
  lastKnownMobileName: null,
  connectionId: null,
  isEjected: false,
}));

export function setSeatDevices(devices: readonly SeatDevice[]): void {
  const microphone = devices.find(({ micActive }) => micActive);

  useCompanionStore.setState(({ lastKnownMobileName }) => ({
    devices,
    hasMobileMicPresence: microphone !== undefined,
    activeMicDeviceName: microphone?.deviceName ?? null,
    lastKnownMobileName: microphone?.deviceName ?? lastKnownMobileName,
  }));
}

/** No seat, and nothing known of one. */
export function resetCompanion(): void {
  useCompanionStore.setState(useCompanionStore.getInitialState(), true);
}
