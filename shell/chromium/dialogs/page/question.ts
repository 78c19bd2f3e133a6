/*
 * Builds a message box's form with one button for each label, and answers with the index of the
 * button pressed. The default button takes the focus and is the form's submit button, so Enter
 * presses it.
 */
import type { MessageBoxOptions } from '../../../dialogs';
import { element } from './element';

export function questionForm(options: MessageBoxOptions, answer: (button: number) => void): HTMLFormElement {
  const { message, detail = '', buttons, defaultId = 0 } = options;

  const button = (label: string, index: number) => {
    const isDefault = index === defaultId;
    const type = isDefault ? 'submit' : 'button';
    return element('button', { type, autofocus: isDefault, onclick: () => answer(index) }, label);
  };

  return element(
    'form',
    { role: 'alertdialog', ariaLabel: message },
    element('h1', {}, message),
    element('p', {}, detail),
    element('footer', {}, ...buttons.map(button)),
  );
}
