/*
 * Pins down how a status line treats a message that had no row when it was heard. One runtime
 * snapshot is read against two setups, so the setup alone decides whether the prompt shows.
 */
import { DEFAULT_MIDI_SETUP, type MidiSetup } from '@shared/midi/setup';
import { expect, it } from 'vitest';
import { IDLE_MIDI_RUNTIME, type MidiRuntime } from '@/stores/midi/midiRuntimeStore';
import { midiStatusLine } from './midiTexts';

it('calls a button that was heard new only until it is set up', () => {
  const match = { type: 'noteOn', number: 60, channel: 1 } as const;
  // The row stays null in both checks, as it would after the user adds the button without pressing
  // it again.
  const runtime: MidiRuntime = {
    ...IDLE_MIDI_RUNTIME,
    access: 'ready',
    lastHeard: { message: { ...match, value: 100 }, portName: 'Keys', row: null, result: null },
  };
  const setup: MidiSetup = { ...DEFAULT_MIDI_SETUP, enabled: true };
  const withButton: MidiSetup = {
    ...setup,
    inputs: [{ match, action: { kind: 'navigate', direction: 'next' } }],
  };

  expect(midiStatusLine(setup, runtime).heard).toBe('Heard note 60 on channel 1, not set up yet.');
  expect(midiStatusLine(withButton, runtime).heard).toBeUndefined();
});
