/*
 * Checks the kind and button that cardLookOf gives for posts in different states, paused or not.
 * The fields go through parseSundayPost first, so the cases use posts as the parser returns them.
 */
import { expect, test } from 'vitest';
import { parseSundayPost } from '../records/sundayPost';
import { cardLookOf } from './cardLook';

const flags = { checkAWord: false, guestSpeaker: false };
const failed = (reason: string) => ({ status: 'failed', publish: { targets: [], reason } });

// Pausing takes tryAgain away from a post that gave up, while not_sure_posted offers edit even
// then. A checkAWord flag outranks the scheduled status.
test.each<[object, boolean, string, string | null]>([
  [{ status: 'posted' }, false, 'locked', 'view'],
  [failed('gave_up'), false, 'failed', 'tryAgain'],
  [failed('gave_up'), true, 'failed', null],
  [failed('not_sure_posted'), true, 'failed', 'edit'],
  [{ status: 'scheduled', flags: { ...flags, checkAWord: true } }, false, 'check', 'checkIt'],
  [{ status: 'draft', held: { reason: 'paused' } }, false, 'held', 'approve'],
  [{ status: 'scheduled' }, false, 'approved', 'undo'],
  [{ status: 'draft' }, false, 'review', 'approve'],
])('a post with %j (paused: %s) is %s and offers %s', (fields, isPaused, kind, button) => {
  const post = parseSundayPost({
    ...{ id: 'a', type: 'song', dueAt: '', caption: '', pictureText: '', altText: '', rev: 1, flags },
    ...{ createdAt: '', updatedAt: '', ...fields },
  });
  expect(cardLookOf(post, isPaused)).toMatchObject({ kind, button });
});
