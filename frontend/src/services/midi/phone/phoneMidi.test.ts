/*
 * Checks what the phone gets back when it edits, learns and reads the MIDI set-up, using the app's
 * own stores and mocking only the learning callbacks. Before each test the store gets one own
 * button, one lighting rule and a preset, and `apply` sends edits as JSON text. The stores are
 * shared between tests, so the one that starts a show also ends it.
 */
import { MAX_PHONE_MIDI_SUMMARY } from '@cloud/phoneMidi';
import { DEFAULT_MIDI_SETUP, type LightingRule, type MidiInputMapping } from '@shared/midi/setup';
import { beforeEach, expect, it, vi } from 'vitest';
import { letShowRun } from '@/stores/live/testing/letShowRun';
import { captureLearned, startLearning, useMidiRuntimeStore } from '@/stores/midi/midiRuntimeStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { applyPhoneMidiEdit, NOT_UNDERSTOOD } from './applyPhoneMidiEdit';
import { PhoneMidiLearning } from './PhoneMidiLearning';
import { phoneMidiSummary } from './phoneMidiSummary';

const button = (number: number): MidiInputMapping => ({
  match: { type: 'noteOn', number, channel: 'any' },
  action: { kind: 'navigate', direction: 'next' },
});
const LIGHTS: LightingRule = {
  event: { kind: 'songStarts' },
  message: { type: 'noteOn', number: 70, channel: 15, velocity: 90 },
};

const midi = () => useUnifiedStore.getState().settings.midi;
const apply = (op: object) => applyPhoneMidiEdit(JSON.stringify(op), { computerName: 'Booth' });
/**
 * On channel 1, whereas `button` is stored on 'any'. Adding note 1 therefore meets the stored
 * button as a conflict, and a removal has to set the channel to 'any' to hit it.
 */
const match = (number: number) => ({ type: 'noteOn', number, channel: 1 });

beforeEach(() => {
  // MIDI stays off in this set-up, which the `testLighting` row relies on. Tests that learn have
  // to switch it on themselves.
  const setup = { ...DEFAULT_MIDI_SETUP, inputs: [button(1)], outputs: [LIGHTS] };
  useUnifiedStore.getState().settings.setMidiSetup({ ...setup, inputPreset: 'easyworship' });
});

// Note 9 belongs to the preset and note 99 to nothing, so their removals are refused for different
// reasons. Channel 16 lies beyond the lighting channels, so the schema turns that edit down before
// any rule is looked up.
it.each([
  [{ kind: 'addInput', match: match(40), actionId: 'clearAll' }, 'Saved on Booth.'],
  [{ kind: 'addInput', match: match(1), actionId: 'clearAll' }, /^Note 1 is already Next slide\. Remove/],
  [{ kind: 'addInput', match: match(40), actionId: 'jumpToSection' }, /only be set up on the computer/],
  [{ kind: 'addInput', match: match(40), actionId: 'next', comment: '' }, NOT_UNDERSTOOD],
  [{ kind: 'removeInput', match: { ...match(1), channel: 'any' } }, 'Saved on Booth.'],
  [{ kind: 'removeInput', match: { ...match(9), channel: 'any' } }, /comes from your chosen notes/],
  [{ kind: 'removeInput', match: match(99) }, /isn't in the list any more/],
  [{ kind: 'setLighting', ruleId: 'songStarts', message: { number: 60, channel: 16 } }, NOT_UNDERSTOOD],
  [{ kind: 'setLighting', ruleId: 'songStarts', message: 1 }, /Pick another note/],
  [{ kind: 'setLighting', ruleId: 'songEnds', message: 60 }, /isn't in the list any more/],
  [{ kind: 'testLighting', ruleId: 'songStarts' }, /^MIDI is off on this computer/],
])('answers %j', (op, text) => {
  expect(apply(op).text).toMatch(text);
});

it('changes only the note of a lighting rule, when only that is typed', () => {
  expect(apply({ kind: 'setLighting', ruleId: 'songStarts', message: 'Note 60' }).ok).toBe(true);
  expect(midi().outputs).toEqual([{ ...LIGHTS, message: { ...LIGHTS.message, number: 60 } }]);
});

it('shows the phone as many rows as fit', () => {
  // Notes end at 127, so the buttons spread over channels: indexes 0 to 127 on channel 1, 128 to
  // 255 on 2, 256 to 383 on 3 and 384 to 399 on 4. No two have the same match, and the lighting
  // rule makes 401 rows.
  const inputs = Array.from({ length: 400 }, (_, index) => ({
    ...button(index % 128),
    match: { ...button(index % 128).match, channel: Math.floor(index / 128) + 1 },
  }));
  const summary = phoneMidiSummary(
    { ...DEFAULT_MIDI_SETUP, inputs, outputs: [LIGHTS] },
    { access: 'ready', inputs: [] },
    'Booth',
  );

  // Buttons come first, so while some of them are cut no lighting row is included, and their
  // number equals the count in the status.
  const { length } = summary.buttons;
  expect(summary.status).toBe(
    `No MIDI device is connected to Booth. Showing ${length} of 401. The rest is on the computer.`,
  );
  expect(JSON.stringify(summary).length).toBeLessThanOrEqual(MAX_PHONE_MIDI_SUMMARY);
  // An empty list would fit as well, so the lower bound makes sure that the cut isn't far too
  // deep.
  expect(length).toBeGreaterThan(100);
});

it('gives the buttons back to a show that starts while the phone is learning', () => {
  const setup = { ...midi(), enabled: true };
  useUnifiedStore.getState().settings.setMidiSetup(setup);
  const events = { onHeard: vi.fn(), onRefused: vi.fn() };
  const learning = new PhoneMidiLearning(events);
  learning.setMode('learn');
  captureLearned({ message: { type: 'noteOn', number: 36, channel: 1, value: 100 }, portName: 'Pedal' });
  expect(events.onHeard).toHaveBeenCalledWith(expect.objectContaining({ text: 'Heard from Pedal: Note 36' }));

  const { outputs } = useUnifiedStore.getState();
  useUnifiedStore.setState({ outputs: { ...outputs, registeredLocalOutputs: new Set(['MAIN']) } });
  // The press above was heard and learning began anew, so there is still something for the show to
  // end.
  letShowRun(true);
  expect(useMidiRuntimeStore.getState().learning).toBeNull();
  learning.setMode('learn');
  expect(useMidiRuntimeStore.getState().learning).toBeNull();
  // One refusal came from the start of the show, the other from asking again while it ran.
  expect(events.onRefused).toHaveBeenCalledTimes(2);
  letShowRun(false);
  useUnifiedStore.setState({ outputs });
});

it('leaves the next button to the computer, when somebody there asks for it', () => {
  useUnifiedStore.getState().settings.setMidiSetup({ ...midi(), enabled: true });
  const events = { onHeard: vi.fn(), onRefused: vi.fn() };
  const learning = new PhoneMidiLearning(events);
  learning.setMode('learn');

  startLearning('computer');
  expect(events.onRefused).toHaveBeenCalledWith(expect.stringContaining('already waiting for a button'));
  const pressed = {
    message: { type: 'noteOn', number: 36, channel: 1, value: 100 },
    portName: 'Pedal',
  } as const;
  captureLearned(pressed);
  // The phone's side let go when the computer asked, so `stop` returns before it reaches
  // `cancelLearning`, and what the computer learned stays.
  learning.stop();
  expect(useMidiRuntimeStore.getState().learned).toEqual(pressed);
  expect(events.onHeard).not.toHaveBeenCalled();
});
