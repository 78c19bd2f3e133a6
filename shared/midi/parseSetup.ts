/*
 * Reads a stored MIDI setup from JSON text without letting one unreadable row spoil the rest. The
 * schema checks the outer shape and fills in defaults, then readRows and readSong split the lists
 * into what is understood and what is not. The second part travels along in `preserved`. Null
 * comes back when the text is not a string or the outer shape does not fit.
 */
import { z } from 'zod';
import { isRecord } from '../utils/isRecord';
import { parseJsonRecord } from '../utils/parseJsonRecord';
import { withoutUndefined } from '../utils/withoutUndefined';
import {
  channelSchema,
  DEFAULT_MIDI_SETUP as DEFAULTS,
  knownActionSchema,
  knownEventSchema,
  lightingNoteSchema,
  MIDI_PRESET_IDS,
  type MidiSetup,
  matchSchema,
  type PreservedSong,
  type SongMidiOverride,
  type Unknown,
} from './setup';

const record = z.custom<Record<string, unknown>>(isRecord);
const rows = z.array(z.unknown());

/**
 * An object that the schema refuses becomes an unknown action or event holding its raw value, and
 * its row still counts as read. Anything that is not an object fails, and the whole row with it.
 */
const orUnknown = <Known>(schema: z.ZodType<Known>) =>
  record.transform((raw): Known | Unknown => schema.safeParse(raw).data ?? { kind: 'unknown', raw });

const inputRowSchema = z.object({ match: matchSchema, action: orUnknown(knownActionSchema) });
const cueRowSchema = z.object({ event: orUnknown(knownEventSchema), message: lightingNoteSchema });

const songSchema = z.looseObject({
  title: z.string(),
  outputs: rows.optional(),
  cuesCountTitleSlide: z.boolean().optional(),
});

/**
 * Rows stay untyped here, because a bad one would otherwise fail the whole setup. Defaults cover
 * missing fields only: a wrong type, such as text in `enabled`, or a version other than 1 makes
 * the parse fail. Loose objects let unlisted fields through, so that they can be preserved.
 */
const setupSchema = z.looseObject({
  version: z.literal(1),
  enabled: z.boolean().default(DEFAULTS.enabled),
  inputPreset: z.enum(MIDI_PRESET_IDS).nullable().default(DEFAULTS.inputPreset),
  startingNoteOffset: z.literal([0, 1]).default(DEFAULTS.startingNoteOffset),
  cuesCountTitleSlide: z.boolean().default(DEFAULTS.cuesCountTitleSlide),
  listenChannel: channelSchema.default(DEFAULTS.listenChannel),
  inputs: rows.default([]),
  outputs: rows.default([]),
  songOverrides: record.default({}),
  devices: z
    .looseObject({ outputPortName: z.string().optional(), inputDeviceHint: z.string().optional() })
    .default({}),
});

/**
 * Works for arrays too, as their keys are the indexes. The undefined is then dropped by
 * withoutUndefined.
 */
function unlessEmpty<Value extends object>(value: Value): Value | undefined {
  return Object.keys(value).length > 0 ? value : undefined;
}

function readRows<Row>(stored: unknown[], schema: z.ZodType<Row>) {
  const read: Row[] = [];
  const unread: unknown[] = [];

  for (const value of stored) {
    const row = schema.safeParse(value);
    if (row.success) read.push(row.data);
    else unread.push(value);
  }
  return { read, unread: unlessEmpty(unread) };
}

/**
 * An entry that does not fit is kept whole and gives no override. One that fits can give both: an
 * override with the readable cues, and the unread cues and extra fields to keep.
 */
function readSong(entry: unknown): { override?: SongMidiOverride; kept?: PreservedSong } {
  const song = songSchema.safeParse(entry).data;
  if (!song) return { kept: { entry } };

  const { title, outputs, cuesCountTitleSlide, ...fields } = song;
  const cues = outputs && readRows(outputs, cueRowSchema);

  return {
    override: withoutUndefined({ title, outputs: cues?.read, cuesCountTitleSlide }),
    kept: unlessEmpty(withoutUndefined({ outputs: cues?.unread, fields: unlessEmpty(fields) })),
  };
}

/** Reads a stored setup. What a newer version wrote is set aside, so that it is written back unharmed. */
export function parseMidiSetup(text: unknown): MidiSetup | null {
  const stored = typeof text === 'string' && setupSchema.safeParse(parseJsonRecord(text)).data;
  if (!stored) return null;

  const { version, enabled, inputPreset, startingNoteOffset, cuesCountTitleSlide, listenChannel } = stored;
  const { outputPortName, inputDeviceHint, ...otherDevices } = stored.devices;
  const inputs = readRows(stored.inputs, inputRowSchema);
  const outputs = readRows(stored.outputs, cueRowSchema);
  const songs = Object.entries(stored.songOverrides).map(([key, entry]) => ({ key, ...readSong(entry) }));
  // A name that DEFAULTS lacks counts as unknown. A field added to the schema needs a default
  // there as well, or it also ends up among the preserved ones.
  const otherFields = Object.entries(stored).filter(([name]) => !Object.hasOwn(DEFAULTS, name));

  const preserved = withoutUndefined({
    inputs: inputs.unread,
    outputs: outputs.unread,
    topLevel: unlessEmpty(Object.fromEntries(otherFields)),
    devices: unlessEmpty(otherDevices),
    songs: unlessEmpty(Object.fromEntries(songs.flatMap(({ key, kept }) => (kept ? [[key, kept]] : [])))),
  });

  return withoutUndefined({
    version,
    enabled,
    inputPreset,
    startingNoteOffset,
    cuesCountTitleSlide,
    listenChannel,
    inputs: inputs.read,
    outputs: outputs.read,
    songOverrides: Object.fromEntries(
      songs.flatMap(({ key, override }) => (override ? [[key, override]] : [])),
    ),
    devices: withoutUndefined({ outputPortName, inputDeviceHint }),
    preserved: unlessEmpty(preserved),
  });
}
