/*
 * Plays whole guided fixes with scripted answers against the real stores, while the app bridge and
 * the browser's device access are stubbed. The play helper feeds the answers in, collects what is
 * said and hands back the outcome. The tests then compare the talk with what the stores hold, so a
 * fix that says one thing and does another fails.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { normalizeDisplay } from '@/stores/screens/outputRecords';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { FIX_SCREENS } from './fixScreens';
import type { FixContext, GuidedFix } from './guidedFix';
import { SET_UP_SOUND } from './setUpSound';

/** Answers each question in turn, by the option's label. */
async function play(fix: GuidedFix, ...answers: string[]) {
  const talk: string[] = [];
  const context: FixContext = {
    say: (text) => void talk.push(text),
    async ask(question, options) {
      // Takes the answers in order. A label that is not on offer throws, and the message lists the
      // options that were.
      const label = answers.shift();
      const chosen = options.find((option) => option.label === label);
      if (!chosen)
        throw new Error(`"${question}" offers ${options.map((option) => option.label)}, not ${label}`);
      return chosen.id;
    },
    act: (action, ...args) => action.run(...args),
    step() {},
    stepAside() {},
  };
  // An error becomes its message, so a fix that was stopped can be compared like any other
  // outcome.
  const outcome = await fix.run(context).catch((error: Error) => error.message);
  // Answers left over mean that the fix ended sooner than the test expected.
  expect(answers).toEqual([]);
  return { outcome, talk };
}

const display = (id: number, isInternal = false) =>
  normalizeDisplay({
    id,
    isInternal,
    isPrimary: isInternal,
    hardwareId: `screen-${id}`,
    bounds: { x: id * 1920, y: 0, width: 1920, height: 1080 },
  });

/**
 * Read by the stub at each call, so a test can set its own list, or change it while a fix is
 * running.
 */
let devices: { kind: string; deviceId: string; label: string }[] = [];
const microphone = (deviceId: string, label: string) => ({ kind: 'audioinput', deviceId, label });
const jobs = () => useDisplaysStore.getState().outputs.map(({ displayId, role }) => [displayId, role]);

// The stores outlive a test, so screens and the AutoPilot state are cleared first. Each test then
// starts with the computer's own screen 1 and the two external screens 2 and 3.
beforeEach(() => {
  useDisplaysStore.getState().forgetAllScreens();
  useAutopilotControlStore.getState().reset();
  vi.stubGlobal('appAPI', {
    screens: {
      getDisplays: async () => [display(1, true), display(2), display(3)],
      showTestNumbers: async () => true,
    },
  });
  vi.stubGlobal('navigator', {
    permissions: { query: async () => ({ state: 'granted' }) },
    mediaDevices: { enumerateDevices: async () => devices },
  });
});

it('restarts the screens', async () => {
  await useDisplaysStore.getState().refreshDisplays();
  useDisplaysStore.getState().assignDisplay(2, 'MAIN');
  useDisplaysStore.getState().assignDisplay(3, 'STREAM');

  const { outcome, talk } = await play(FIX_SCREENS, 'A screen is blank', 'Yes, all good');
  // The third thing said is the restart: first comes how many screens were found, then the warning
  // that they go blank. Screen 1 has no role, so no question about it comes in between.
  expect([outcome, talk[2]]).toEqual(['fixed', 'I restarted 2 screens.']);
  expect(useDisplaysStore.getState().getActiveOutputs()).toHaveLength(2);

  // A loose cable goes on being loose.
  useDisplaysStore.getState().onDisplayRemoved(2);
  // Unplugging and plugging in again must bring screen 2 back with its job, also after a restart.
  useDisplaysStore.getState().onDisplayAdded(display(2));
  expect(useDisplaysStore.getState().getActiveOutputs()).toHaveLength(2);
});

it('turns a screen on again that was only turned off', async () => {
  await useDisplaysStore.getState().refreshDisplays();
  useDisplaysStore.getState().assignDisplay(2, 'MAIN');
  // The output keeps its role but is off. The restart therefore counts 0 and goes straight to
  // matching, without asking whether all is good.
  useDisplaysStore.getState().toggleOutput(useDisplaysStore.getState().outputs[0]?.id ?? '', false);

  const { talk } = await play(
    FIX_SCREENS,
    'A screen is blank',
    'Audience screen',
    'Something else',
    "Don't use this screen",
    'Yes, all good',
  );
  expect(talk).toContain('No screens were switched on, so there was nothing to restart.');
  expect(useDisplaysStore.getState().getActiveOutputs()).toMatchObject([{ displayId: 2, role: 'MAIN' }]);
});

it('leaves two projectors the job that they share', async () => {
  await useDisplaysStore.getState().refreshDisplays();
  for (const id of [2, 3]) useDisplaysStore.getState().assignDisplay(id, 'MAIN');

  // The first answer takes the audience role off the free list. Screen 3 is offered it all the
  // same, because it has that role already, and confirming it must not take it from screen 2.
  await play(FIX_SCREENS, 'Slides on wrong screen', 'Audience screen', 'Audience screen', 'Yes, all good');
  expect(jobs()).toEqual([
    [2, 'MAIN'],
    [3, 'MAIN'],
  ]);
});

it('gives each screen its job by the number it shows', async () => {
  await useDisplaysStore.getState().refreshDisplays();
  useDisplaysStore.getState().assignDisplay(3, 'MAIN');

  // Screen 2 takes the job from screen 3. For screen 3 the numbers are shown once more, and as
  // they still cannot be seen, it is counted as the one screen not set up.
  const { outcome, talk } = await play(
    FIX_SCREENS,
    'Slides on wrong screen',
    'Audience screen',
    'Something else',
    'Show numbers again',
    'Something else',
    "I can't see a number",
    'No, still wrong',
  );
  expect(outcome).toBe('not-fixed');
  expect(talk).toEqual(
    expect.arrayContaining([
      'Screen 2 is now your audience screen.',
      'Screen 3 had that job before, so it is now not in use.',
      '1 screen still not set up.',
    ]),
  );
  // Losing its job also removed the output of screen 3, which is why only one pair is left.
  expect(jobs()).toEqual([[2, 'MAIN']]);
});

it('finds the sound board by what is new, and never changes the sound under AutoPilot', async () => {
  devices = [microphone('default', 'Default - Built-in'), microphone('a', 'Built-in')];
  const plugIn = vi.fn(() => devices.push(microphone('b', 'X-Mixer')));
  vi.stubGlobal('navigator', {
    permissions: { query: async () => ({ state: 'granted' }) },
    mediaDevices: {
      async enumerateDevices() {
        // Copied before the board is plugged in, so the first look returns two inputs and the next
        // one three. Without the copy the new input would already be in the first list, and
        // nothing would seem to have been added.
        const now = [...devices];
        if (plugIn.mock.calls.length === 0) plugIn();
        return now;
      },
      // No input can be opened, so listening fails after "Start". The board is chosen, yet the
      // outcome is "not-fixed", as no sound was proven.
      getUserMedia: async () => Promise.reject(new DOMException('', 'NotFoundError')),
    },
  });

  const { outcome, talk } = await play(SET_UP_SOUND, 'A USB cable or adapter', "It's plugged in", 'Start');
  expect(talk).toContain("I found X-Mixer. I'll use it.");
  expect(useUnifiedStore.getState().settings.audio.selectedMicId).toBe('b');
  expect(outcome).toBe('not-fixed');

  useAutopilotControlStore.getState().setListening(true);
  // Given no answers: with AutoPilot listening, the fix has to stop before its first question. Had
  // it asked one, the outcome would be the helper's complaint about a missing label.
  expect((await play(SET_UP_SOUND)).outcome).toBe('Guided fix stopped');
});
