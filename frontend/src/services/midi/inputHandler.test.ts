/*
 * Checks which MIDI messages count as presses, and when layers cleared by MIDI come back. Most
 * steps go through one shared handler: a button's note is turned into a live command, and the
 * write to the runtime store afterwards marks it as done. The remaining steps act on the stores or
 * run commands without MIDI, to show that MIDI restores only what it cleared itself. Tests with an
 * output also give the ready signal that brings a staged frame up.
 */
import type { LayerType } from '@shared/frames/layerType';
import { DEFAULT_MIDI_SETUP, type MidiAction } from '@shared/midi/setup';
import { sleep } from '@shared/utils/sleep';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { runLiveCommand } from '@/services/commands/runLiveCommand';
import { liveSlideId, openService } from '@/services/live/testing/service';
import { barrierCoordinator } from '@/services/outputs/barrier/BarrierCoordinator';
import { hiddenTypesOf, useHiddenLayersStore } from '@/stores/live/hiddenLayersStore';
import { startWithOutputs } from '@/stores/live/testing/frames';
import { useMidiRuntimeStore } from '@/stores/midi/midiRuntimeStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { EchoFilter } from './EchoFilter';
import { createMidiInputHandler } from './inputHandler';

/**
 * A button's place in this object is its note number: next is 0, clearText is 2. openWith() builds
 * the input rows in the same order, so both follow a change here.
 */
const BUTTONS = {
  next: { kind: 'navigate', direction: 'next' },
  nextItem: { kind: 'navigateItem', direction: 'next' },
  clearText: { kind: 'clearText' },
  clearAll: { kind: 'clearAll' },
} satisfies Record<string, MidiAction>;

const { handle } = createMidiInputHandler(new EchoFilter(), () => false);

/** Resolves once the button's command has run. */
function press(button: keyof typeof BUTTONS): Promise<void> {
  // The handler writes to the runtime store after the action has run, so the first change after
  // the press marks its end. The subscription must come before handle().
  return new Promise((resolve) => {
    const stop = useMidiRuntimeStore.subscribe(() => {
      stop();
      resolve();
    });
    // The velocity is 1 because a note-on with velocity 0 is by convention a release. The fixed
    // time does no harm, since only controllers are judged by time.
    handle('Tracks', [0x90, Object.keys(BUTTONS).indexOf(button), 1], 0);
  });
}

const layers = useHiddenLayersStore.getState;
const hidden = () => [...hiddenTypesOf(layers(), 'MAIN')];

/**
 * Leaves slide 'one' live. With outputs given, the ready signal is needed as well before that
 * frame is up.
 */
async function openWith(...outputs: Parameters<typeof startWithOutputs>): Promise<void> {
  startWithOutputs(...outputs);
  openService('one two three');
  useUnifiedStore.getState().settings.setMidiSetup({
    ...DEFAULT_MIDI_SETUP,
    enabled: true,
    inputs: Object.values(BUTTONS).map((action, number) => ({
      match: { type: 'noteOn', number, channel: 'any' },
      action,
    })),
  });
  await press('next');
  if (outputs.length > 0) barrierCoordinator.handleReadySignal('MAIN');
}

// The hidden layers live in a global store and would otherwise carry over into the next test.
beforeEach(() => useHiddenLayersStore.setState({ screens: {} }));

// A press is a rise to 64 or more from below, or the same high value again after at least 100 ms.
// In the sweep, 127 counts after 0 and 70 after 10, while 100 and the second 127 come from above
// the middle. Presses 400 ms apart all count; the copy after 2 ms does not.
test.each([
  { sent: 'a sweep', values: [0, 127, 100, 127, 10, 70], everyMs: 400, heard: [127, 70] },
  { sent: 'presses without a release', values: [127, 127, 127], everyMs: 400, heard: [127, 127, 127] },
  { sent: 'one press by two ports', values: [127, 127], everyMs: 2, heard: [127] },
])('of $sent, a controller counts $heard', async ({ values, everyMs, heard }) => {
  const counted: number[] = [];
  const stop = useMidiRuntimeStore.subscribe(({ lastHeard }) => {
    if (lastHeard) counted.push(lastHeard.message.value);
  });
  onTestFinished(stop);

  const input = createMidiInputHandler(new EchoFilter(), () => false);
  for (const [index, value] of values.entries()) input.handle('Pedal', [0xb0, 20, value], index * everyMs);
  // Messages are recorded in queued steps, so these must run before the count is read.
  await sleep(0);
  expect(counted).toEqual(heard);
});

// The last column lists what is still hidden after the next slide. In the third case a clear
// without MIDI covers the text that MIDI had hidden, so the text stays hidden too.
test.each<[string, (() => unknown)[], LayerType[]]>([
  ['what it cleared', [() => press('clearText'), () => press('clearAll')], []],
  [
    'not what was cleared before',
    [() => layers().hideType('MAIN', 'text'), () => press('clearAll')],
    ['text'],
  ],
  [
    'not what was cleared again since',
    [() => press('clearText'), () => runLiveCommand({ kind: 'clearAll' })],
    ['text', 'media', 'graphics'],
  ],
  [
    'its own beside what was cleared since',
    [() => press('clearText'), () => layers().toggleType('MAIN', 'media')],
    ['media'],
  ],
])('the next slide that MIDI shows brings back %s', async (_, steps, expected) => {
  await openWith();
  for (const step of steps) await step();

  const before = hidden();
  // Neither step may bring layers back: going to an item only cues it, and the navigation after it
  // does not come from MIDI.
  await press('nextItem');
  await useUnifiedStore.getState().navigation.navigate('next');
  expect(hidden()).toEqual(before);

  await press('next');
  expect([liveSlideId(), hidden()]).toEqual(['three', expected]);
});

test('cleared layers return with the new frame, unless MIDI clears them again before it is up', async () => {
  await openWith('MAIN');
  await press('clearText');
  await press('next');
  // This clear is newer than the staged slide, so the ready signal for that slide must not undo
  // it.
  await press('clearText');
  barrierCoordinator.handleReadySignal('MAIN');
  expect(hidden()).toEqual(['text']);

  await press('next');
  // The staged frame is not up yet, so the text stays hidden until the signal below.
  expect(hidden()).toEqual(['text']);
  barrierCoordinator.handleReadySignal('MAIN');
  expect(hidden()).toEqual([]);
});
