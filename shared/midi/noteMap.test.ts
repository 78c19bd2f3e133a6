/*
 * Checks which row of the note map answers a message. The table sends raw bytes through
 * readMidiMessage and findRow, and the last test edits setups with withMapping to see where a
 * button lands.
 */
import { expect, test } from 'vitest';
import { readMidiMessage } from './messages';
import { findRow, withMapping } from './noteMap';
import { DEFAULT_MIDI_SETUP, type MidiChannel, type MidiInputMapping, type MidiSetup } from './setup';

/**
 * Note 9 is also the EasyWorship preset's next slide, so the resulting action tells which of the
 * two rows won.
 */
const ownClear = (channel: MidiChannel): Partial<MidiSetup> => ({
  inputPreset: 'easyworship',
  inputs: [{ match: { type: 'noteOn', number: 9, channel }, action: { kind: 'clearAll' } }],
});

// 0x95 is a note-on on channel 6. Go to slide is the twentieth ProPresenter row, so it is note 19,
// or 20 with the offset of 1.
test.each<[string, Partial<MidiSetup>, number[], string | undefined]>([
  ['a shifted preset', { inputPreset: 'propresenter', startingNoteOffset: 1 }, [0x95, 20, 1], 'goToSlide'],
  ['a row on its own channel', { inputPreset: 'freeshow' }, [0x94, 1, 1], 'goToItem'],
  ['an own row before the preset', ownClear('any'), [0x90, 9, 1], 'clearAll'],
  ['the preset beside an own row on another channel', ownClear(2), [0x90, 9, 1], 'navigate'],
  ['a channel that is not listened to', { ...ownClear('any'), listenChannel: 2 }, [0x90, 9, 1], undefined],
  ['a note-on that is really a note-off', ownClear('any'), [0x90, 9, 0], undefined],
  ['a controller of the same number', ownClear('any'), [0xb0, 9, 127], undefined],
])('%s', (_name, fields, bytes, kind) => {
  // Null becomes undefined, so that an unreadable message compares equal to the expected
  // undefined.
  const message = readMidiMessage(bytes) ?? undefined;
  expect(message && findRow({ ...DEFAULT_MIDI_SETUP, ...fields }, message)?.action.kind).toBe(kind);
});

test('a note that is used anyway does what it was set up for last, as a new button and as a changed one', () => {
  const button = (number: number, kind: 'clearText' | 'clearAll'): MidiInputMapping => ({
    match: { type: 'noteOn', number, channel: 'any' },
    action: { kind },
  });
  const kindOf = (setup: MidiSetup) => findRow(setup, button(9, 'clearAll').match)?.action.kind;

  // The new button overlaps the one on channel 1, so it goes in front and both stay.
  const taken = withMapping({ ...DEFAULT_MIDI_SETUP, ...ownClear(1) }, button(9, 'clearText'));
  expect([kindOf(taken), taken.inputs.length]).toEqual(['clearText', 2]);

  const free = withMapping({ ...DEFAULT_MIDI_SETUP, ...ownClear(1) }, button(8, 'clearText'));
  expect(kindOf(free)).toBe('clearAll');
  // Moving the second button onto note 9 puts it ahead of the first.
  expect(kindOf(withMapping(free, button(9, 'clearText'), { ownIndex: 1 }))).toBe('clearText');
});
