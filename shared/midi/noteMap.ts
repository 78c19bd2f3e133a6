import { MIDI_PRESETS } from './presets';
import {
  MAX_MIDI_VALUE,
  type MidiAction,
  type MidiInputMapping,
  type MidiMatch,
  type MidiSetup,
} from './setup';

export interface NoteMapRow extends MidiInputMapping {
  origin: 'own' | 'preset';
  /** Of an own row: its place in the setup's `inputs`. */
  ownIndex?: number;
}

const noteMaps = new WeakMap<MidiSetup, readonly NoteMapRow[]>();

const isSameNote = (a: MidiMatch, b: MidiMatch) => a.type === b.type && a.number === b.number;
const isSameMatch = (a: MidiMatch, b: MidiMatch) => isSameNote(a, b) && a.channel === b.channel;

const overlap = (a: MidiMatch, b: MidiMatch) =>
  isSameNote(a, b) && (a.channel === b.channel || a.channel === 'any' || b.channel === 'any');

/** The operator's own buttons, then the rows of the preset that they do not replace. */
export function buildNoteMap(setup: MidiSetup): readonly NoteMapRow[] {
  const known = noteMaps.get(setup);
  if (known) return known;

  const { inputs, inputPreset, startingNoteOffset } = setup;
  const presetRows = inputPreset ? MIDI_PRESETS[inputPreset].rows(startingNoteOffset) : [];
  const rows = [
    ...inputs.map((mapping, ownIndex): NoteMapRow => ({ ...mapping, origin: 'own', ownIndex })),
    ...presetRows
      .filter(({ match }) => !inputs.some((own) => isSameMatch(own.match, match)))
      .map((mapping): NoteMapRow => ({ ...mapping, origin: 'preset' })),
  ];

  noteMaps.set(setup, rows);
  return rows;
}

/** The row that a message triggers, if it is on a channel that is listened to. */
export function findRow(setup: MidiSetup, message: MidiMatch): NoteMapRow | undefined {
  if (setup.listenChannel !== 'any' && setup.listenChannel !== message.channel) return undefined;
  return buildNoteMap(setup).find(({ match }) => overlap(match, message));
}

/** Another row that already answers a note, apart from the one being changed. */
export function findConflict(
  setup: MidiSetup,
  note: MidiMatch,
  changed?: NoteMapRow,
): NoteMapRow | undefined {
  return buildNoteMap(setup).find((row) => row !== changed && overlap(row.match, note));
}

/** The first note from `start` up, and then from 0, that neither a button nor a lighting rule uses. */
export function nextFreeNote(setup: MidiSetup, start: number, alsoTaken: readonly number[] = []): number {
  const rules = [setup, ...Object.values(setup.songOverrides)].flatMap(({ outputs }) => outputs ?? []);
  const taken = new Set([
    ...buildNoteMap(setup).flatMap(({ match }) => (match.type === 'noteOn' ? [match.number] : [])),
    ...rules.map(({ message }) => message.number),
    ...alsoTaken,
  ]);

  const count = MAX_MIDI_VALUE + 1;
  const notes = Array.from({ length: count }, (_, step) => (start + step) % count);
  return notes.find((note) => !taken.has(note)) ?? start;
}

/**
 * Adds a button, or replaces an own one. Of two for one note the first counts, so it goes before any that has had its note.
 * A port that it was learned from is remembered as the usual device.
 */
export function withMapping(
  setup: MidiSetup,
  mapping: MidiInputMapping,
  { ownIndex, portName }: { ownIndex?: number; portName?: string } = {},
): MidiSetup {
  const others = setup.inputs.filter((_, index) => index !== ownIndex);
  const rivalIndex = others.findIndex(({ match }) => overlap(match, mapping.match));
  const ownPlace = ownIndex ?? others.length;
  const place = rivalIndex === -1 ? ownPlace : Math.min(ownPlace, rivalIndex);

  return {
    ...setup,
    inputs: others.toSpliced(place, 0, mapping),
    devices: portName ? { ...setup.devices, inputDeviceHint: portName } : setup.devices,
  };
}

/** Whether the action takes its slide or item number from a note's velocity. */
export function needsVelocity({ kind }: MidiAction): boolean {
  return kind === 'goToSlide' || kind === 'goToItem';
}
