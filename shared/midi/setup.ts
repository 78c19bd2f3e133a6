/*
 * Describes a MIDI setup in two layers: zod schemas check the single parts read from outside
 * (matches, actions, events, lighting notes), and the types inferred from them make up
 * `MidiSetup`. Actions and events also allow an `Unknown` form that no schema here accepts, so a
 * part with an unrecognised kind keeps its place in the list. What fits no typed place at all goes
 * under `preserved`, from where it can be written back.
 */
import { z } from 'zod';
import { normalizeSectionLabel } from '../song/sectionLabels';

export const MIDI_PRESET_IDS = ['propresenter', 'easyworship', 'freeshow'] as const;
export const MAX_MIDI_VALUE = 127;
export const MIDI_CHANNEL_COUNT = 16;
export const LIGHTING_CHANNEL_COUNT = 15;

/**
 * Checks without correcting: a label that `normalizeSectionLabel` would rewrite is refused, so
 * stored labels can be compared as they are.
 */
const section = z.string().refine((label) => normalizeSectionLabel(label) === label);
const sourceName = z.string().min(1);
const noteNumber = z.int().min(0).max(MAX_MIDI_VALUE);

/**
 * Channels count from 1, so 0 is refused and 16 is the highest.
 */
export const channelSchema = z.union([z.literal('any'), z.int().min(1).max(MIDI_CHANNEL_COUNT)]);

export const matchSchema = z.object({
  type: z.enum(['noteOn', 'cc', 'programChange']),
  number: noteNumber,
  channel: channelSchema,
});

export const knownActionSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('navigate'), direction: z.enum(['first', 'last', 'next', 'previous']) }),
  z.object({ kind: z.literal('navigateItem'), direction: z.enum(['next', 'previous']) }),
  z.object({ kind: z.literal('goToSlide') }),
  z.object({ kind: z.literal('goToItem') }),
  z.object({ kind: z.literal('jumpToSection'), section }),
  z.object({ kind: z.literal(['clearText', 'clearAll']) }),
  // Commands of another program: one that Orvane has no need of, and one that it lacks.
  z.object({ kind: z.literal('acceptQuietly'), sourceName }),
  z.object({ kind: z.literal('notAvailable'), sourceApp: z.enum(MIDI_PRESET_IDS), sourceName }),
]);

export const knownEventSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('sectionStarts'), section }),
  z.object({ kind: z.literal(['songStarts', 'songEnds', 'cleared', 'sermonOrScriptureLive']) }),
]);

/**
 * In MIDI a note-on with velocity 0 means note-off, hence the minimum of 1. Channel 16 is valid in
 * a match but refused here.
 */
export const lightingNoteSchema = z.object({
  type: z.literal('noteOn'),
  number: noteNumber,
  channel: z.int().min(1).max(LIGHTING_CHANNEL_COUNT),
  velocity: z.int().min(1).max(MAX_MIDI_VALUE),
});

/** Written by a newer version, and kept as it was read. */
export interface Unknown {
  kind: 'unknown';
  raw: unknown;
}

export type MidiPresetId = (typeof MIDI_PRESET_IDS)[number];
export type MidiChannel = z.infer<typeof channelSchema>;
export type MidiMatch = z.infer<typeof matchSchema>;
export type MidiAction = z.infer<typeof knownActionSchema> | Unknown;
export type LightingMoment = z.infer<typeof knownEventSchema>;
export type LightingEvent = LightingMoment | Unknown;
export type LightingNote = z.infer<typeof lightingNoteSchema>;

export interface MidiInputMapping {
  match: MidiMatch;
  action: MidiAction;
}

export interface LightingRule {
  event: LightingEvent;
  message: LightingNote;
}

/**
 * An absent `cuesCountTitleSlide` means that the main setup decides, which is not the same as
 * false.
 */
export interface SongMidiOverride {
  title: string;
  outputs?: LightingRule[];
  cuesCountTitleSlide?: boolean;
}

/**
 * `entry` stands for a song with no readable override. `outputs` and `fields` are leftovers of a
 * song that does have one, and are joined to it again on writing.
 */
export interface PreservedSong {
  /** The whole stored override, when it could not be read. */
  entry?: unknown;
  outputs?: unknown[];
  fields?: Record<string, unknown>;
}

/** Never changed in place: what is computed from a setup is cached by its identity. */
export interface MidiSetup {
  version: 1;
  enabled: boolean;
  inputPreset: MidiPresetId | null;
  startingNoteOffset: 0 | 1;
  cuesCountTitleSlide: boolean;
  listenChannel: MidiChannel;
  inputs: MidiInputMapping[];
  outputs: LightingRule[];
  songOverrides: Record<string, SongMidiOverride>;
  devices: { outputPortName?: string; inputDeviceHint?: string };
  /** What the stored text held that this version does not recognise. */
  preserved?: {
    inputs?: unknown[];
    outputs?: unknown[];
    topLevel?: Record<string, unknown>;
    devices?: Record<string, unknown>;
    songs?: Record<string, PreservedSong>;
  };
}

export const DEFAULT_MIDI_SETUP: MidiSetup = {
  version: 1,
  enabled: false,
  inputPreset: null,
  startingNoteOffset: 0,
  cuesCountTitleSlide: true,
  listenChannel: 'any',
  inputs: [],
  outputs: [],
  songOverrides: {},
  devices: {},
};

/**
 * One input mapping is enough without a preset. Neither `enabled` nor the lighting outputs count,
 * so the default setup gives false.
 */
export function isSetUp({ inputPreset, inputs }: MidiSetup): boolean {
  return inputPreset !== null || inputs.length > 0;
}
