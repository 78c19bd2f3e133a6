/*
 * Exercises the trade of roles against the real displays store, and reads back the display id,
 * role and name of the outputs. The setup puts in two displays, which some tests replace with
 * their own. The cases differ in what the holder of the wanted role does: it gives way, swaps, has
 * no screen connected, or shares the role with another.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { notify } from '@/stores/notifications/notify';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { NO_DISPLAYS } from '@/stores/screens/displaysState';
import { normalizeDisplay } from '@/stores/screens/outputRecords';
import { assignRoleWithSwap } from './assignRoleWithSwap';

/**
 * The getter itself, so each store() call reads the current state and not an old snapshot.
 */
const store = useDisplaysStore.getState;
const assignments = () =>
  store().outputs.map(({ displayId, role, customName }) => [displayId, role, customName]);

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

  // Display 2 had no role to give in return, so display 1 loses its output altogether. The repeat
  // finds the role already bound and answers null.
  expect(assignRoleWithSwap(2, 'MAIN')).toMatchObject({ displayId: 1 });
  expect(assignRoleWithSwap(2, 'MAIN')).toBeNull();
  expect(assignments()).toEqual([[2, 'MAIN', 'Audience']]);
});

test('two screens in use trade their roles, during a show too, and it is told', () => {
  const success = vi.spyOn(notify, 'success');
  assignRoleWithSwap(1, 'MAIN');
  assignRoleWithSwap(2, 'CONFIDENCE');

  assignRoleWithSwap(2, 'MAIN');
  expect(assignments()).toEqual([
    [1, 'CONFIDENCE', 'Stage'],
    [2, 'MAIN', 'Audience'],
  ]);
  // Just once, since the first two assignments found no holder and so told nothing.
  expect(success).toHaveBeenCalledExactlyOnceWith(
    'Switched Audience screen to Display 2',
    expect.objectContaining({ description: 'Display 1 is now your stage display', critical: true }),
  );
});

test('two screens trade their roles also while the first to have one is a television at home', () => {
  const connect = (...ids: number[]) => {
    const displays = ids.map((id) => normalizeDisplay({ id, hardwareId: `ABC:1:${id}` }));
    useDisplaysStore.setState({ displays });
    store().askAboutNextScreen();
  };
  connect(9);
  store().assignDisplay(9, 'MAIN', 'Home');
  // Display 9 leaves the list, but its output stays with a null display id. MAIN then has two
  // outputs, and the connected one is relieved.
  connect(1, 2);
  store().assignDisplay(1, 'MAIN');
  store().assignDisplay(2, 'CONFIDENCE');

  assignRoleWithSwap(2, 'MAIN');
  expect(assignments()).toEqual([
    [null, 'MAIN', 'Home'],
    [1, 'CONFIDENCE', 'Stage'],
    [2, 'MAIN', 'Audience'],
  ]);
});

test('two projectors that show the same keep their role when a third screen joins them', () => {
  useDisplaysStore.setState({
    displays: [1, 2, 3].map((id) => normalizeDisplay({ id, hardwareId: `ABC:1:${id}` })),
  });
  for (const id of [1, 2]) store().assignDisplay(id, 'MAIN');
  assignRoleWithSwap(3, 'STREAM');

  // A mistake, and the way back.
  for (const role of ['STREAM', 'MAIN'] as const) assignRoleWithSwap(1, role);
  // Display 1 took STREAM and gave display 3 MAIN for it. On the way back, 2 and 3 shared MAIN and
  // kept it, so display 3 needs STREAM again.
  assignRoleWithSwap(3, 'STREAM');
  expect(store().outputs.map(({ displayId, role }) => [displayId, role])).toEqual([
    [1, 'MAIN'],
    [2, 'MAIN'],
    [3, 'STREAM'],
  ]);
});

test('a change of role replaces an automatic name and keeps a chosen one', () => {
  assignRoleWithSwap(1, 'STREAM');
  assignRoleWithSwap(1, 'MAIN');
  expect(assignments()).toEqual([[1, 'MAIN', 'Audience']]);

  const [output] = store().outputs;
  store().renameOutput(output?.id ?? '', ' Left wall ');
  // A blank name leaves the chosen one in place.
  store().renameOutput(output?.id ?? '', '  ');
  assignRoleWithSwap(1, 'CONFIDENCE');
  expect(assignments()).toEqual([[1, 'CONFIDENCE', 'Left wall']]);
});
