/*
 * Exercises how guides find a control, read its state and place a popover beside it, through the
 * exported functions alone. The DOM tests append markup to the real document body, and the shared
 * cleanup empties it after each test, so that one test's controls can't answer another's query.
 * The popover test needs no page, since it passes plain boxes and sizes.
 */
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { findByRole, isStepSatisfied, waitForAnchor } from './anchors';
import { placePopover } from './placePopover';

const show = (html: string) => document.body.insertAdjacentHTML('beforeend', html);

afterEach(() => document.body.replaceChildren());

test('a control is waited for until it shows, and no longer than the step allows', async () => {
  HTMLElement.prototype.checkVisibility = function () {
    return !this.hidden;
  };
  // Runs when an assertion fails too, so the patched prototype never reaches the next test.
  onTestFinished(() => void Reflect.deleteProperty(HTMLElement.prototype, 'checkVisibility'));
  show('<button data-tour="topbar.help" hidden>Help</button>');
  const found = waitForAnchor('topbar.help');
  // The wait is already pending here. The attribute change wakes its MutationObserver, which looks
  // the anchor up again.
  document.querySelector('button')?.removeAttribute('hidden');
  expect((await found).textContent).toBe('Help');

  await expect(waitForAnchor('gone', { timeoutMs: 5 })).rejects.toThrow(
    'waitForAnchor("gone") not found within 5ms',
  );
  // A signal that was aborted beforehand fires no further event, so this rejection depends on
  // `waitForAnchor` checking `aborted` itself.
  await expect(waitForAnchor('gone', { signal: AbortSignal.abort() })).rejects.toMatchObject({
    name: 'AbortError',
  });

  // The label wins over the text and is trimmed, so "Bible" matches and "Read" doesn't. The plain
  // button is found by its tag name, having no role attribute.
  show('<button role="tab" aria-label=" Bible ">Read</button><button>Settings</button>');
  expect(findByRole({ role: 'tab', name: 'Bible' })?.textContent).toBe('Read');
  expect(findByRole({ role: 'tab', name: 'Read' })).toBeNull();
  expect(findByRole({ role: 'button', name: 'Settings' })).not.toBeNull();
});

// The rows fix the precedence: disabled beats any switch, a switch beats `aria-expanded`, and a
// value such as "mixed" is passed over for the next attribute.
test.each([
  ['aria-pressed="true"', 'on'],
  ['aria-selected="false" aria-expanded="true"', 'off'],
  ['aria-pressed="mixed" aria-expanded="true"', 'expanded'],
  ['aria-disabled="true" aria-checked="true"', 'disabled'],
] as const)('a control with %s is %s', (attributes, state) => {
  show(`<button data-tour="control" ${attributes}></button>`);
  expect(isStepSatisfied({ satisfiedWhen: { anchor: 'control', state } })).toBe(true);
});

test('a popover takes the first side with room for it, and never leaves the window', () => {
  const place = (left: number, top: number, width: number, height: number) => {
    const target = { left, top, width, height, right: left + width, bottom: top + height };
    return placePopover(target, { width: 300, height: 100 }, { width: 1000, height: 600 });
  };
  // Below there is room for 600 - 150 - 100 = 350, over the 28 needed. Left is 450 - 150 = 300,
  // and top is 150 + 16 = 166.
  expect(place(400, 100, 100, 50)).toEqual({ side: 'bottom', left: 300, top: 166 });
  expect(place(400, 500, 100, 90)).toMatchObject({ side: 'top', top: 384 });
  expect(place(0, 0, 100, 600)).toMatchObject({ side: 'right', left: 116 });
  expect(place(900, 0, 100, 600)).toMatchObject({ side: 'left' });
  // No side has room, so it falls back to the bottom, where the top of 616 is clamped to 600 - 100
  // - 12 = 488.
  expect(place(0, 0, 1000, 600)).toMatchObject({ side: 'bottom', left: 350, top: 488 });
});
