import { beforeEach, expect, test, vi } from 'vitest';
import { assignRoleWithSwap } from '@/services/screens/assignRoleWithSwap';
import { useDisplaysStore } from './displayOutputStore';
import { NO_DISPLAYS } from './displaysState';
import { effectiveAudioOwner, normalizeDisplay } from './outputRecords';

const store = useDisplaysStore.getState;
const assignments = () =>
  store().outputs.map(({ displayId, role, customName }) => [displayId, role, customName]);
const outputOn = (displayId: number) => store().getOutputsOnDisplay(displayId)[0]?.id ?? '';

beforeEach(() => {
  useDisplaysStore.setState({
    ...NO_DISPLAYS,
    displays: [
      normalizeDisplay({ id: 1, fingerprint: 'twin', hardwareId: 'ABC:1:1' }),
      normalizeDisplay({ id: 2, fingerprint: 'twin', hardwareId: '' }),
    ],
  });
});

test('a role moves between two like screens instead of being doubled', () => {
  assignRoleWithSwap(1, 'MAIN');

  expect(assignRoleWithSwap(2, 'MAIN')).toMatchObject({ displayId: 1 });
  expect(assignRoleWithSwap(2, 'MAIN')).toBeNull();
  expect(assignments()).toEqual([[2, 'MAIN', 'Audience']]);
});

test('a change of role replaces an automatic name and keeps a chosen one', () => {
  assignRoleWithSwap(1, 'STREAM');
  assignRoleWithSwap(1, 'MAIN');
  expect(assignments()).toEqual([[1, 'MAIN', 'Audience']]);

  store().renameOutput(outputOn(1), ' Left wall ');
  store().renameOutput(outputOn(1), '  ');
  assignRoleWithSwap(1, 'CONFIDENCE');
  expect(assignments()).toEqual([[1, 'CONFIDENCE', 'Left wall']]);
});

test('the sound starts on the audience screen and follows the outputs that are on', () => {
  store().assignDisplay(2, 'STREAM');
  store().assignDisplay(1, 'MAIN');
  expect(effectiveAudioOwner(store())?.role).toBe('MAIN');

  store().toggleOutput(outputOn(1), false);
  expect(effectiveAudioOwner(store())?.role).toBe('STREAM');

  store().toggleOutput(outputOn(2), false);
  expect(effectiveAudioOwner(store())).toBeUndefined();
});

test("only a screen with a hardware id is remembered as Don't use, until it is given a role", () => {
  store().assignDisplay(2, 'STREAM');
  store().setScreenToDontUse(1);
  store().setScreenToDontUse(2);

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

  expect(store()).toMatchObject({ scanStatus: 'failed', isLoading: false, displays: [{ id: 1 }, { id: 2 }] });
});
