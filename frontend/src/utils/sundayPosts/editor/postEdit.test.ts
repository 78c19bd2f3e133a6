/*
 * Checks the undo steps, the move onto a newer copy and the bold title of a song. The edits start
 * from posts read by parseSundayPost, so they have the defaults and shapes that a stored post
 * would get.
 */
import { expect, it, test } from 'vitest';
import { parseSundayPost } from '../records/sundayPost';
import {
  canUndo,
  endGesture,
  pushEdit,
  rebaseEdit,
  redoEdit,
  startGesture,
  startHistory,
  undoEdit,
} from './editHistory';
import { designOfEdit, editOfPost } from './postEdit';

const design = {
  ...{ v: 1, size: 'square', look: 'classic', backgroundId: 'hills', position: 'middle', textScale: 0 },
  ...{ logo: true, logoCorner: 'top-right', churchNameLine: false, reference: 'Grace Chapel' },
};
/**
 * The fields given come last and replace the defaults. A design is replaced whole, so a test that
 * changes part of it must spread the old one.
 */
const postOf = (fields: object = {}) =>
  parseSundayPost({
    ...{ id: 'a', type: 'quote', status: 'draft', dueAt: '2026-03-02T12:00:00Z', caption: 'Hello', rev: 3 },
    ...{ pictureText: 'Amazing Grace', altText: '', createdAt: '', updatedAt: '', design },
    ...{ flags: { checkAWord: false, guestSpeaker: false }, ...fields },
  });
const edit = editOfPost(postOf());

it('undoes a run of typing, and a drag, in one step each', () => {
  // The captions arrive at 0, 300 and 600 ms under one key, so they form one burst and a single
  // undo returns to 'Hello'.
  const typed = ['H', 'Hi', 'Hi!'].reduce(
    (history, caption, index) => pushEdit(history, { ...history.present, caption }, index * 300, 'caption'),
    startHistory(edit),
  );
  expect(undoEdit(typed).present.caption).toBe('Hello');

  let dragged = startGesture(typed);
  // These moves have no key, so only the open gesture keeps them from becoming three steps.
  for (const x of [0.2, 0.3, 0.4])
    dragged = pushEdit(dragged, { ...dragged.present, wordsAt: { x, y: 0.5 } }, 0);
  expect(canUndo(dragged)).toBe(true);
  const undone = undoEdit(endGesture(dragged));
  expect(undone.present).toEqual(typed.present);
  expect(redoEdit(undone).present.wordsAt).toEqual({ x: 0.4, y: 0.5 });

  // The copy is another object with equal fields, which must not count as a change.
  const unchanged = pushEdit(startHistory(edit), { ...edit }, 0);
  expect(canUndo(unchanged)).toBe(false);
});

test('on a newer copy of the post, what was changed here stays and the rest is theirs', () => {
  const theirs = editOfPost(
    postOf({ caption: 'Theirs', design: { ...design, wordsColour: 'gold', font: 'Lora' } }),
  );
  // 'Inter' is in the earlier copy but not in the edit, as if the operator had removed the font.
  // So 'Lora' must not come through from the newer copy, while its caption and colour do.
  const before = { ...edit, font: 'Inter' };
  expect(rebaseEdit({ ...edit, words: 'Mine' }, before, theirs)).toEqual({
    ...editOfPost(postOf({ caption: 'Theirs', design: { ...design, wordsColour: 'gold' } })),
    words: 'Mine',
  });
});

// The match ignores case, but the title is returned as the post first wrote it. Words that are
// nothing but the title get no bold part.
test.each([
  ['We sang amazing grace together', 'Amazing Grace'],
  ['We sang something else', undefined],
  ['Amazing Grace', undefined],
])("a song's title stays bold in '%s'", (words, titleBold) => {
  const song = postOf({ type: 'song' });
  expect(designOfEdit({ ...editOfPost(song), words }, song)?.titleBold).toBe(titleBold);
});
