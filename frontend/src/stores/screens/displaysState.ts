import type { DisplayRecord, DisplaysAndOutputs, DontUseScreen } from './outputRecords';

export interface DisplaysState extends DisplaysAndOutputs {
  isLoading: boolean;
  scanStatus: 'unscanned' | 'ok' | 'failed';
  /** The displays that the operator answered "Not now" for. */
  askLaterDisplays: readonly DisplayRecord[];
  dontUseScreens: readonly DontUseScreen[];
  /** The display that the new-screen prompt asks about. */
  pendingNewDisplay: DisplayRecord | null;
  /** Of every display but the primary that was ever connected. */
  knownDisplayFingerprints: readonly string[];
  knownDisplayHardwareIds: readonly string[];
  /** Of screens that arrived and have not been acknowledged. */
  newDisplayFingerprints: readonly string[];
}

export type SetDisplaysState = (change: Partial<DisplaysState>) => void;
export type GetDisplaysState = () => DisplaysState;

export const NO_DISPLAYS: DisplaysState = {
  displays: [],
  isLoading: false,
  scanStatus: 'unscanned',
  outputs: [],
  audioOwnerId: null,
  askLaterDisplays: [],
  dontUseScreens: [],
  pendingNewDisplay: null,
  knownDisplayFingerprints: [],
  knownDisplayHardwareIds: [],
  newDisplayFingerprints: [],
};
