/*
 * Checks the rules for sound, unused screens and failed scans on the real store. The three
 * displays are written straight into its state, so no scan is needed before roles are assigned.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { useDisplaysStore } from './displayOutputStore';
import { NO_DISPLAYS } from './displaysState';
import { audioOwnerOf, normalizeDisplay } from './outputRecords';

const store = useDisplaysStore.getState;
/**
 * An empty string when nothing is on the display; no output has that id, so a toggle then changes
 * nothing.
 */
const outputOn = (displayId: number) => store().getOutputsOnDisplay(displayId)[0]?.id ?? '';

beforeEach(() => {
  useDisplaysStore.setState({
    ...NO_DISPLAYS,
    displays: [
      normalizeDisplay({ id: 1, fingerprint: 'twin', hardwareId: 'ABC:1:1' }),
      normalizeDisplay({ id: 2, fingerprint: 'twin', hardwareId: '' }),
      normalizeDisplay({ id: 3, fingerprint: 'stage', hardwareId: 'ABC:1:2' }),
    ],
  });
});

// Roles are given in reverse order of priority, so the position in the list cannot explain the
// result. The stage output stays on throughout, which shows that it never takes over the sound.
test('the sound comes from the audience screen, else from the livestream, and never from the stage', () => {
  const owner = () => audioOwnerOf(store())?.role;
  store().assignDisplay(3, 'CONFIDENCE');
  store().assignDisplay(2, 'STREAM');
  store().assignDisplay(1, 'MAIN');
  expect(owner()).toBe('MAIN');

  store().toggleOutput(outputOn(1), false);
  expect(owner()).toBe('STREAM');
  store().toggleOutput(outputOn(2), false);
  expect(owner()).toBeUndefined();

  store().toggleOutput(outputOn(1), true);
  expect(owner()).toBe('MAIN');
  // The output is still enabled, but without a connected display it is not active.
  store().onDisplayRemoved(1);
  expect(owner()).toBeUndefined();
});

test("only a screen with a hardware id is remembered as Don't use, until it is given a role", () => {
  store().assignDisplay(2, 'STREAM');
  store().setScreenToDontUse(1);
  store().setScreenToDontUse(2);

  // The empty hardware id of screen 2 was normalised to null, so it can only be put off. Its
  // livestream output is gone too.
  expect(store()).toMatchObject({
    outputs: [],
    dontUseScreens: [{ hardwareId: 'ABC:1:1' }],
    askLaterDisplays: [{ id: 2 }],
  });

  store().assignDisplay(1, 'MAIN');
  expect(store().dontUseScreens).toEqual([]);
});

test('a failed scan keeps the displays', async () => {
  vi.stubGlobal('appAPI', { screens: { getDisplays: () => Promise.reject(new Error('no answer')) } });
  await store().refreshDisplays();

  expect(store()).toMatchObject({
    scanStatus: 'failed',
    isLoading: false,
    displays: [{ id: 1 }, { id: 2 }, { id: 3 }],
  });
});
