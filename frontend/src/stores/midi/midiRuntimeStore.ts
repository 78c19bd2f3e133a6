/*
 * Holds the live state of the MIDI connection in one store and carries the handshake for learning
 * a button. startLearning marks who waits, captureLearned hands over the message and ends the
 * wait, and cancelLearning drops both. Each writes a partial state, which zustand merges, so ports
 * and access stay as they were.
 */
import type { NothingToDoReason } from '@shared/frames/liveCommand';
import type { MidiMessage } from '@shared/midi/messages';
import type { NoteMapRow } from '@shared/midi/noteMap';
import type { MidiPlatformInfo } from '@shared/midi/ownPort';
import { create } from 'zustand';

export type MidiAccessState = 'off' | 'starting' | 'unsupported' | 'blocked' | 'failed' | 'ready';

export type MidiActionResult =
  | { kind: 'done' | 'acceptedQuietly' | 'unknownAction' }
  | { kind: 'notAvailable'; sourceName: string }
  | { kind: 'nothingToDo'; reason: NothingToDoReason | 'needsVelocity' };

export interface MidiPortInfo {
  name: string;
  connected: boolean;
}

interface MidiCapture {
  message: MidiMessage;
  portName: string;
}

export interface MidiHeard extends MidiCapture {
  row: NoteMapRow | null;
  result: MidiActionResult | null;
}

/** What the MIDI connection has found, for the screens. None of it is stored. */
export interface MidiRuntime {
  platform: MidiPlatformInfo | null;
  access: MidiAccessState;
  ownPort: 'closed' | 'open' | 'failed' | 'unsupported';
  inputs: MidiPortInfo[];
  outputs: MidiPortInfo[];
  /** Who is waiting to be told of the next button, which then does nothing else. */
  learning: 'computer' | 'phone' | null;
  learned: MidiCapture | null;
  lastHeard: MidiHeard | null;
  /** The devices stay held by the program until it restarts. */
  releaseNeedsRestart: boolean;
}

export const IDLE_MIDI_RUNTIME: MidiRuntime = {
  platform: null,
  access: 'off',
  ownPort: 'closed',
  inputs: [],
  outputs: [],
  learning: null,
  learned: null,
  lastHeard: null,
  releaseNeedsRestart: false,
};

export const useMidiRuntimeStore = create<MidiRuntime>()(() => IDLE_MIDI_RUNTIME);

export function startLearning(learning: 'computer' | 'phone'): void {
  // The earlier capture is cleared in the same update, or a screen that waits for `learned` would
  // take the last button for the new one.
  useMidiRuntimeStore.setState({ learning, learned: null });
}

export function captureLearned(learned: MidiCapture): void {
  // Both fields change at once, so no subscriber sees a capture while `learning` is still set.
  useMidiRuntimeStore.setState({ learning: null, learned });
}

export function cancelLearning(): void {
  useMidiRuntimeStore.setState({ learning: null, learned: null });
}

export function connectedNames(ports: readonly MidiPortInfo[]): string[] {
  // Connected ports "Pad", "Pad" and an unplugged "Keys" give just "Pad"; the Set keeps the order
  // of first appearance.
  return [...new Set(ports.filter(({ connected }) => connected).map(({ name }) => name))];
}
