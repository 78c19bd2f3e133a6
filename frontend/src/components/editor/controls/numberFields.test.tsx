/*
 * Drives the number controls by keyboard and checks exactly which values they hand over, and in
 * what order. `valuesAfter` mounts a control in a host that feeds each value back as the new one,
 * as a real parent would. The table cases go through it, while the automatic-size test uses mocks
 * and rerenders by hand.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { type ReactNode, useState } from 'react';
import { expect, it, vi } from 'vitest';
import { FontSizeStepper } from './FontSizeStepper';
import { PixelInput } from './PixelInput';
import { SliderControl } from './SliderControl';

type Control = (props: { value: number; onChange(value: number): void }) => ReactNode;

/** Presses keys in a control, leaves it, and answers every value that it handed over. */
async function valuesAfter(Control: Control, start: number, keys: string): Promise<number[]> {
  const values: number[] = [];

  function Host() {
    const [value, setValue] = useState(start);
    const onChange = (next: number) => {
      values.push(next);
      setValue(next);
    };
    return <Control {...{ value, onChange }} />;
  }

  render(<Host />);
  // The slider has no text box, so it is found by its own role.
  (screen.queryByRole('textbox') ?? screen.getByRole('slider')).focus();
  // The closing Tab leaves the control, which commits a pending draft.
  await userEvent.keyboard(`${keys}{Tab}`);
  return values;
}

/**
 * Selects the whole text and deletes it, so that the following keys start from an empty field.
 */
const RETYPE = '{Control>}a{/Control}{Backspace}';

// An untouched 300 must survive a visit to the field, although typing could not produce it.
it.each([
  [300, '', []],
  [300, '{ArrowUp}{ArrowDown}', [298]],
  [48, `${RETYPE}201{Enter}`, [200]],
  [48, `${RETYPE}12.5`, [12]],
  [48, `${RETYPE}big`, []],
  [48, RETYPE, []],
  [48, `${RETYPE}60{Escape}`, []],
  [199, '{ArrowUp}', [200]],
])('a font size of %d after "%s" hands over %j', async (start, keys, values) => {
  expect(await valuesAfter(FontSizeStepper, start, keys)).toEqual(values);
});

// Typing 75 reports 7, then 75 clamped to 50. Typing 3.6 reports 3 and 3.6 on the way, and 4 on
// leaving.
it.each([
  ['', []],
  [`${RETYPE}75`, [7, 50]],
  [`${RETYPE}3.6`, [3, 3.6, 4]],
  [`${RETYPE}abc`, []],
  [`${RETYPE}Infinity`, []],
  ['{Shift>}{ArrowUp}{/Shift}', [22]],
])('a pixel field at 12 of 50 after "%s" hands over %j', async (keys, values) => {
  const Field: Control = (props) => <PixelInput {...props} label="X" ariaLabel="X" min={0} max={50} />;
  expect(await valuesAfter(Field, 12, keys)).toEqual(values);
});

it('goes over to an automatic size when emptied, and comes back in the middle of its range', async () => {
  const handlers = { onChange: vi.fn(), onAuto: vi.fn() };
  const height = { ...handlers, label: 'H', ariaLabel: 'Height', min: 10, max: 3840 };
  const { rerender } = render(<PixelInput {...height} value={200} />);

  await userEvent.clear(screen.getByRole('textbox'));
  await userEvent.tab();
  expect(handlers.onAuto).toHaveBeenCalledOnce();

  rerender(<PixelInput {...height} value="auto" />);
  // Neither key may change anything, as the field is read-only while automatic. The single
  // expected call comes from the switch.
  await userEvent.type(screen.getByRole('textbox'), '5{ArrowUp}');
  await userEvent.click(screen.getByRole('button', { name: 'Switch to fixed size' }));
  expect(handlers.onChange.mock.calls).toEqual([[1925]]);
});

// Page Up moves ten steps, from 1 to 2, and Shift makes an arrow's step a tenth. The held arrow
// repeats three times but reports once, when released.
it.each([
  ['{ArrowUp}', false, [1.1]],
  ['{Shift>}{ArrowUp}{/Shift}', false, [1.01]],
  ['{PageUp}{End}{ArrowUp}', false, [2, 3]],
  ['{ArrowUp>3/}', true, [1.3]],
])('a slider at 1 after "%s" (on release: %s) hands over %j', async (keys, commitOnRelease, values) => {
  const Scale: Control = (props) => (
    <SliderControl {...props} label="Scale" min={0.5} max={3} step={0.1} commitOnRelease={commitOnRelease} />
  );
  expect(await valuesAfter(Scale, 1, keys)).toEqual(values);
});
