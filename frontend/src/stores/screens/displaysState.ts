import type { DisplayRecord, DisplaysAndOutputs, DontUseScreen, UnnamedDontUseScreen } from './outputRecords';

export interface DisplaysState extends DisplaysAndOutputs {
  isLoading: boolean;
  scanStatus: 'unscanned' | 'ok' | 'failed';
  /** The displays that the operator answered "Not now" for. */
  askLaterDisplays: readonly DisplayRecord[];
  dontUseScreens: readonly DontUseScreen[];
  /** Kept apart, since such a screen is known by id and place alone: no output is put on it by a guess. */
  unnamedDontUseScreens: readonly UnnamedDontUseScreen[];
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
  askLaterDisplays: [],
  dontUseScreens: [],
  unnamedDontUseScreens: [],
  pendingNewDisplay: null,
  knownDisplayFingerprints: [],
  knownDisplayHardwareIds: [],
  newDisplayFingerprints: [],
};
