/*
 * Opens a text node view for editing, changes its field by shortcut or directly in the DOM, and
 * checks what is committed after a blur or an unmount. Offsets in the shortcut cases count UTF-16
 * units of the text as shown, without its stars, and become DOM positions before the selection is
 * set.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { TextNodeView } from '../text/TextNodeView';
import { domPositionAtOffset } from './emphasisDom';

// The test environment has no editing commands.
document.execCommand = (_command, _showUi, markup = '') => {
  // Acts as `insertHTML` whichever command is named: the parsed markup takes the place of the
  // selection.
  const range = document.getSelection()?.getRangeAt(0);
  range?.deleteContents();
  range?.insertNode(range.createContextualFragment(markup));
  return true;
};

function startEditing(text: string, emphasisEditing: boolean) {
  const [onTextChange, onEditEnd] = [vi.fn(), vi.fn()];
  const { unmount } = render(
    <TextNodeView
      {...{ text, emphasisEditing, onTextChange, onEditEnd }}
      width={400}
      height={200}
      nodeId="n"
      editable
      isSelected
    />,
  );

  return {
    field: screen.getByRole('textbox'),
    committed: () => onTextChange.mock.calls.map((call) => call[1]),
    onEditEnd,
    unmount,
  };
}

// An empty list means no commit. In '**God** is love', 0 to 6 covers 'God is', and as 'is' is
// still plain, all of it turns bold. In 'a😀b' the emoji takes units 1 and 2, so an end of 2 lies
// inside it and moves on to 3.
test.each([
  ['a caret bolds its word', 'God is love', 1, 1, 'b', ['**God** is love']],
  ['a bold word becomes plain', '**God** is love', 3, 3, 'b', ['God is love']],
  ['a partly bold selection becomes all bold', '**God** is love', 0, 6, 'b', ['**God is** love']],
  ['spaces and line breaks stay outside the marks', 'a b\nc d', 1, 6, 'i', ['a *b*\n*c* d']],
  ['a character is never split', 'a😀b', 0, 2, 'b', ['**a😀**b']],
  ['white space alone changes nothing', 'a  b', 1, 3, 'b', []],
  ['there is no underline', 'word', 0, 4, 'u', []],
])('%s', (_name, text, start, end, key, expected) => {
  const { field, committed } = startEditing(text, true);
  const [from, to] = [domPositionAtOffset(field, start), domPositionAtOffset(field, end)];
  document.getSelection()?.setBaseAndExtent(from.node, from.offset, to.node, to.offset);

  fireEvent.keyDown(field, { key, ctrlKey: true });
  fireEvent.blur(field);

  expect(committed()).toEqual(expected);
});

// The second case loses its trailing breaks and equals the original 'one', so nothing is
// committed. A lone break reads as an empty text, which does differ.
test.each([
  ['one<div>two</div><div><br></div><div>three&nbsp;four</div>', ['one\ntwo\n\nthree four']],
  ['one<br><br>', []],
  ['<br>', ['']],
])('a field that the browser left as %s', (markup, expected) => {
  const { field, committed, onEditEnd, unmount } = startEditing('one', false);
  field.innerHTML = markup;

  fireEvent.blur(field);
  // The removal tries to commit once more; the lists above hold one entry at most because the blur
  // has already done it.
  unmount();

  expect(committed()).toEqual(expected);
  expect(onEditEnd).toHaveBeenCalledExactlyOnceWith('n');
});

test('what was typed is kept when the field is taken away without a blur', () => {
  const { field, committed, unmount } = startEditing('one', false);
  field.textContent = 'one two';
  unmount();

  expect(committed()).toEqual(['one two']);
});
