/*
 * Turns a setup into the JSON text that is stored, and checks that text against the limits.
 * Unknown actions and events are written as their raw form, and the preserved parts are joined to
 * the readable ones, so data from a newer version survives a round trip.
 */
import type { LightingRule, MidiInputMapping, MidiSetup, PreservedSong, SongMidiOverride } from './setup';

export const MAX_SONG_OVERRIDES = 40;
const MAX_STORED_LENGTH = 6144;

/**
 * Keyed by object identity: a setup changed in place would still get its old text.
 */
const storedForms = new WeakMap<MidiSetup, string>();

function storedInput({ match, action }: MidiInputMapping) {
  return { match, action: action.kind === 'unknown' ? action.raw : action };
}

function storedCue({ event, message }: LightingRule) {
  return { event: event.kind === 'unknown' ? event.raw : event, message };
}

function storedSong({ title, outputs = [], cuesCountTitleSlide }: SongMidiOverride, kept?: PreservedSong) {
  // Readable cues come first and preserved ones after them, so the two sorts may change order on
  // the first write.
  const cues = [...outputs.map(storedCue), ...(kept?.outputs ?? [])];
  return { title, outputs: cues.length > 0 ? cues : undefined, cuesCountTitleSlide, ...kept?.fields };
}

function mergedSongOverrides({ songOverrides, preserved }: MidiSetup): Record<string, unknown> {
  const kept = preserved?.songs ?? {};
  const songs = new Map<string, unknown>();

  // Only whole unreadable entries are added here. Other leftovers are written together with the
  // override of the same key, and that override also replaces an unreadable entry.
  for (const [key, song] of Object.entries(kept)) if ('entry' in song) songs.set(key, song.entry);
  for (const [key, song] of Object.entries(songOverrides)) songs.set(key, storedSong(song, kept[key]));

  // Sorted, so the order in which songs were edited does not alter the text.
  return Object.fromEntries([...songs.keys()].sort().map((key) => [key, songs.get(key)]));
}

export function midiSetupStoredForm(setup: MidiSetup): string {
  const known = storedForms.get(setup);
  if (known) return known;

  const { devices, preserved } = setup;
  const text = JSON.stringify({
    version: setup.version,
    enabled: setup.enabled,
    inputPreset: setup.inputPreset,
    startingNoteOffset: setup.startingNoteOffset,
    cuesCountTitleSlide: setup.cuesCountTitleSlide,
    listenChannel: setup.listenChannel,
    inputs: [...setup.inputs.map(storedInput), ...(preserved?.inputs ?? [])],
    outputs: [...setup.outputs.map(storedCue), ...(preserved?.outputs ?? [])],
    songOverrides: mergedSongOverrides(setup),
    devices: {
      outputPortName: devices.outputPortName,
      inputDeviceHint: devices.inputDeviceHint,
      ...preserved?.devices,
    },
    ...preserved?.topLevel,
  });

  storedForms.set(setup, text);
  return text;
}

/**
 * Counts unreadable songs as well. Both limits are inclusive, and the length is in string units,
 * not bytes.
 */
export function midiSetupFitsLimits(setup: MidiSetup): boolean {
  return (
    Object.keys(mergedSongOverrides(setup)).length <= MAX_SONG_OVERRIDES &&
    midiSetupStoredForm(setup).length <= MAX_STORED_LENGTH
  );
}
