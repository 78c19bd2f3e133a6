/*
 * Follows setups from stored text through `parseMidiSetup` and back through `midiSetupStoredForm`,
 * to show that unrecognised data is neither lost nor acted on, and that the size limits count it.
 */
import { expect, test } from 'vitest';
import { parseMidiSetup } from './parseSetup';
import { DEFAULT_MIDI_SETUP } from './setup';
import { midiSetupFitsLimits, midiSetupStoredForm } from './storedForm';

const match = { type: 'noteOn', number: 1, channel: 'any' };
/**
 * The kind "fog" is not a known event, and channel 16 is above the lighting limit of 15, so these
 * two arguments make the two sorts of unreadable cue.
 */
const cue = (channel: number, kind = 'cleared') => ({
  event: { kind },
  message: { type: 'noteOn', number: 60, channel, velocity: 127 },
});
const read = (fields: object) => parseMidiSetup(JSON.stringify({ version: 1, ...fields }));

test('whatever a newer version wrote survives reading and writing', () => {
  const stored = {
    ...DEFAULT_MIDI_SETUP,
    inputs: [{ match, action: { kind: 'teleport', to: 3 } }, { match: 'later' }],
    outputs: [cue(1, 'fog'), cue(16)],
    songOverrides: { a: { untitled: true }, b: { title: 'B', outputs: [cue(1), cue(16)], tempo: 90 } },
    devices: { outputPortName: 'Desk', clock: 'Deck' },
    future: [1],
  };
  const setup = read(stored);

  expect(setup).toMatchObject({
    inputs: [{ action: { kind: 'unknown' } }],
    outputs: [{ event: { kind: 'unknown' } }],
  });
  // Song `a` has no title and is no override at all. Song `b` loses its channel 16 cue and `tempo`
  // here, but both must return in the text below.
  expect(setup?.songOverrides).toEqual({ b: { title: 'B', outputs: [cue(1)] } });
  // Compares exact text, so the order of the keys counts too.
  expect(setup && midiSetupStoredForm(setup)).toBe(JSON.stringify(stored));
});

test('a missing field takes its default, and a wrong one spoils the text', () => {
  expect(read({})).toStrictEqual(DEFAULT_MIDI_SETUP);
  expect(parseMidiSetup('{')).toBeNull();

  for (const fields of [
    { version: 2 },
    { enabled: 'true' },
    { inputs: {} },
    { devices: { outputPortName: 1 } },
  ]) {
    expect(read(fields)).toBeNull();
  }
});

test('the limits count songs that could not be read, and the length of the text', () => {
  const songs = (length: number) => ({
    songOverrides: Object.fromEntries(Array.from({ length }, (_, id) => [`song${id}`, {}])),
  });
  // 40 songs are just within the limit and 41 are over it. In the last setup the `future` text
  // alone fills 6144 characters, so the rest of the JSON takes it over.
  const setups = [songs(40), songs(41), { future: 'x'.repeat(6144) }].map(read);

  expect(setups.map((setup) => setup && midiSetupFitsLimits(setup))).toEqual([true, false, false]);
});
