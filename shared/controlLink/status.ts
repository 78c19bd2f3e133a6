import type { ControlClient } from './protocol';

export interface PairedDevice extends ControlClient {
  clientId: string;
  pairedAt: number;
  lastConnectedAt: number | null;
}

export type DeviceStatus = PairedDevice & { connected: boolean };

export type ListenFailure = 'other' | 'portsInUse' | 'networkUnavailable';

export type Listening =
  | { state: 'off' }
  | { state: 'failed'; reason: ListenFailure }
  /** `address` is what an operator types on another computer. */
  | { state: 'listening'; port: number; network: boolean; address: string | null };

/** It carries the pairing code, so only the main window may see it. */
export interface ControlLinkStatus {
  enabled: boolean;
  networkAllowed: boolean;
  listening: Listening;
  pairingCode: string | null;
  pairingCodeExpiresAt: number | null;
  devices: DeviceStatus[];
}
