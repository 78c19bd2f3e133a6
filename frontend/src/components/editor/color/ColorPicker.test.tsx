/*
 * Drives the picker as a user would and checks the form in which a colour and an opacity reach the
 * caller.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, it, vi } from 'vitest';
import { ColorPickerButton } from './ColorPicker';

it("hands over the system chooser's colour in capitals, and an opacity as a fraction", async () => {
  const handlers = { onChange: vi.fn(), onOpacityChange: vi.fn() };
  render(
    <ColorPickerButton
      {...handlers}
      mode="shape"
      value="transparent"
      opacity={0.5}
      trigger={(trigger) => <button type="button" {...trigger} />}
    />,
  );
  await userEvent.click(screen.getByRole('button'));

  fireEvent.change(screen.getByLabelText('Custom color'), { target: { value: '#aa3366' } });
  // PageUp raises the slider by ten percent, from 0.5 to 0.6.
  fireEvent.keyDown(screen.getByRole('slider', { name: 'Opacity' }), { key: 'PageUp' });

  // Comparing the whole list of calls also proves that each handler ran exactly once.
  expect(handlers.onChange.mock.calls).toEqual([['#AA3366']]);
  expect(handlers.onOpacityChange.mock.calls).toEqual([[0.6]]);
});
