/**
 * Names the app's own MIDI port and types how opening it can end.
 */
export const MIDI_OWN_PORT_NAME = 'Orvane';

export interface MidiPlatformInfo {
  os: 'mac' | 'windows' | 'linux';
  ownPortSupported: boolean;
}

export type OwnPortOpening =
  { ok: true } | { ok: false; reason: 'unsupported' | 'loadFailed' | 'openFailed' };
