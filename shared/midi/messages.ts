/*
 * Reads raw MIDI bytes into messages that the note map can match, and writes lighting notes back
 * to bytes. Channels count from 1 in these types but from 0 in the low four bits of the status
 * byte, so reading adds one and writing takes it off.
 */
import { clamp } from '../utils/clamp';
import { type LightingNote, MAX_MIDI_VALUE, MIDI_CHANNEL_COUNT, type MidiMatch } from './setup';

const NOTE_ON = 0x90;
const CONTROL_CHANGE = 0xb0;
const PROGRAM_CHANGE = 0xc0;

export interface MidiMessage extends MidiMatch {
  channel: number;
  /** The velocity, the controller's value, or 0 for a program change. */
  value: number;
}

function isWithin(value: number | undefined, min: number, max: number): value is number {
  return value !== undefined && Number.isInteger(value) && value >= min && value <= max;
}

/** Null for everything that cannot be a button press, note-offs included. */
export function readMidiMessage([status, number, value]: readonly number[]): MidiMessage | null {
  if (!isWithin(status, 0x80, 0xff) || !isWithin(number, 0, MAX_MIDI_VALUE)) return null;

  const kind = status & 0xf0;
  const channel = (status & 0x0f) + 1;
  // A program change has no third byte, so it must return before the value is checked.
  if (kind === PROGRAM_CHANGE) return { type: 'programChange', number, channel, value: 0 };
  if (!isWithin(value, 0, MAX_MIDI_VALUE)) return null;

  if (kind === CONTROL_CHANGE) return { type: 'cc', number, channel, value };
  // By MIDI convention a note-on with velocity 0 is a note-off.
  return kind === NOTE_ON && value > 0 ? { type: 'noteOn', number, channel, value } : null;
}

export function matchOf({ type, number, channel }: MidiMessage): MidiMatch {
  return { type, number, channel };
}

/**
 * Channel 15 gives the status byte 0x9e. Velocity stays at 1 or more, since 0 would switch the
 * note off.
 */
export function lightingNoteBytes({ number, channel, velocity }: LightingNote): number[] {
  return [
    NOTE_ON | (clamp(Math.round(channel), 1, MIDI_CHANNEL_COUNT) - 1),
    number & MAX_MIDI_VALUE,
    clamp(Math.round(velocity), 1, MAX_MIDI_VALUE),
  ];
}
