/*
 * Presses keys on a page with three panels and checks who gets them: the service, the place last
 * touched or nobody. Each test starts with the MAIN output and six slides, a to f. The recorded
 * presentations, the selection and the sketch of the service then show what a key did.
 */
import { fireEvent } from '@testing-library/dom';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { selectRangeTo } from '@/services/timeline/view/selectionActions';
import { selectIsAllCleared, useHiddenLayersStore } from '@/stores/live/hiddenLayersStore';
import { startWithOutputs } from '@/stores/live/testing/frames';
import { openService, recordPresentations, shownToast, sketch } from '@/stores/timeline/testing/service';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { openEscapeLayer } from '@/utils/keyboard';
import { takePlaceKeys } from './placeInHand';
import { startWorkspaceKeys } from './workspaceKeys';

const selection = () => useUnifiedStore.getState().selection;
const selected = () => selection().getSelectedIds().join(' ');

let presented: (string | undefined)[];

beforeEach(() => {
  document.body.innerHTML =
    '<i data-panel="timeline"></i><i data-panel="browser"></i><i data-panel="autopilot"></i>';
  startWithOutputs('MAIN');
  openService('a b c d e f');
  presented = recordPresentations();
  onTestFinished(startWorkspaceKeys());
});

/** Presses a key where the focus is, and waits for the slide that it may show. */
async function press(key: string, init: KeyboardEventInit = {}): Promise<void> {
  fireEvent.keyDown(document.activeElement ?? document.body, { key, ...init });
  // Longer than the 50 ms in which the navigation can take two steps for a double click.
  await new Promise((resolve) => setTimeout(resolve, 60));
}

function touch(panel: string): void {
  fireEvent.pointerDown(document.querySelector(`[data-panel="${panel}"]`) ?? document.body);
}

test.each([
  { inUse: 'nothing', keys: 'Space Page F1' },
  { inUse: 'a field of one line', focus: 'input', keys: 'Page F1' },
  { inUse: 'a text of several lines', focus: 'textarea', keys: 'F1' },
  { inUse: 'characters that are being composed', focus: 'input', isComposing: true, keys: 'F1' },
  { inUse: 'a dragged card', layer: 'small', keys: 'Space Page F1' },
  { inUse: 'an open menu', layer: 'small', focus: 'button', keys: 'Page F1' },
  { inUse: 'a dialog', layer: 'dialog', focus: 'button', keys: 'F1' },
])(
  'while the keyboard is in use for $inUse, the service has $keys',
  async ({ layer, focus, isComposing, keys }) => {
    if (focus) document.body.appendChild(document.createElement(focus)).focus();
    if (layer) onTestFinished(openEscapeLayer({ isDialog: layer === 'dialog', close() {} }));

    const taken = [];
    await press(' ', { isComposing });
    if (presented.length === 1) taken.push('Space');
    await press('PageDown', { isComposing });
    // One presentation more than Space made means that Page Down was taken as well: with Space
    // taken the count must reach 2, otherwise 1.
    if (presented.length > taken.length) taken.push('Page');
    await press('F1', { isComposing });
    if (selectIsAllCleared(useHiddenLayersStore.getState())) taken.push('F1');
    useHiddenLayersStore.getState().showAll('MAIN');

    expect(taken.join(' ')).toBe(keys);
  },
);

test('the editing keys are for the place last touched, the others always for the service', async () => {
  const remove = vi.fn();
  onTestFinished(takePlaceKeys('browser', { remove }));
  selection().selectMultiple(['b', 'c']);

  for (const panel of ['browser', 'autopilot']) {
    touch(panel);
    await press('Delete');
    await press('a', { ctrlKey: true });
    await press('End');
    await press('Escape');
  }
  // Delete reaches the browser's remove once. The autopilot panel has registered nothing, so the
  // editing keys do nothing there, and they don't fall back on the service.
  expect([remove.mock.calls.length, sketch(), selected(), presented]).toEqual([1, 'a b c d e f', 'b c', []]);

  touch('timeline');
  await press('Delete');
  expect(sketch()).toBe('a d e f');
  touch('browser');
  await press('z', { ctrlKey: true });
  await press('ArrowRight');
  expect([sketch(), presented]).toEqual(['a b c d e f', ['a']]);
});

test('a slide that only showing has selected is neither deleted nor taken along while a screen is open', async () => {
  await press(' ');
  // Showing a has also selected it, but Backspace must not take the live slide out of the service.
  await press('Backspace');
  expect([sketch(), shownToast()?.message]).toEqual([
    'a b c d e f',
    'The slide on the screens stays in the service',
  ]);

  selectRangeTo('d');
  // The range starts at d itself, not at a, which was selected only by being shown.
  expect(selected()).toBe('d');
  await press(' ');
  // Marking e drops b, which the step had selected, so the range and the deletion cover e and f
  // alone.
  selection().toggleSelect('e');
  selectRangeTo('f');
  await press('Delete');
  expect(sketch()).toBe('a b c d');

  // Slide b is still live, but once marked by hand it may be deleted.
  selection().toggleSelect('b');
  await press('Delete');
  expect(sketch()).toBe('a c d');

  // With no output started, the slide that was shown is deleted like any other.
  startWithOutputs();
  openService('a b');
  await press(' ');
  await press('Delete');
  expect(sketch()).toBe('b');
});

test('a clicker leaves alone what is marked, and the operator’s own step takes the selection', async () => {
  await press(' ');
  await press('PageDown');
  expect(selected()).toBe('b');

  selection().toggleSelect('d');
  selection().toggleSelect('e');
  await press('PageDown');
  // Page Down shows c but leaves d and e marked, whereas before it moved the selection from a to
  // b, which nobody had marked.
  expect([selected(), presented.at(-1)]).toEqual(['d e', 'c']);

  await press('ArrowRight');
  expect(selected()).toBe('d');
});
