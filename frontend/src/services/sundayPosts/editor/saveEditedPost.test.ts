/*
 * Checks what `saveEditedPost` sends, in which order and based on which revision. Each test
 * spreads a change or two over one edit that matches the opened post. Drawing and both saves are
 * mocked, so a test looks at the calls they got and at the error that comes out. The store is the
 * real one, since the save compares the revision held there with the opened one before it draws
 * anything.
 */
import { SUNDAY_POST_ALT_TEXT_MAX } from '@cloud/sundayPosts';
import { beforeEach, expect, test, vi } from 'vitest';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { SundayPostsApiError } from '@/utils/sundayPosts/records/SundayPostsApiError';
import { parseSundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { renderPostPicture } from '../making/renderPostPicture';
import { saveSundayPostPicture, saveSundayPostTimed } from '../saving/saveSundayPost';
import { type EditedPost, saveEditedPost, WordsNotSavedError } from './saveEditedPost';

vi.mock('../making/renderPostPicture');
vi.mock('../saving/saveSundayPost');

/**
 * Its `checkAWord` flag is set, so a save clears it even when only the caption changed. As a quote
 * with a source note, it also loses that note once its words change.
 */
const opened = parseSundayPost({
  ...{ id: 'a', type: 'quote', status: 'draft', dueAt: '2026-03-02T12:00:00Z', caption: 'Hello', rev: 3 },
  ...{ pictureText: 'Grace', altText: 'Grace.', createdAt: '', updatedAt: '', sourceNote: 'At 10:42' },
  ...{ pictureUrl: 'a.jpg', flags: { checkAWord: true, guestSpeaker: false } },
  design: {
    ...{ v: 1, size: 'square', look: 'classic', backgroundId: null, position: 'middle', textScale: 0 },
    ...{ logo: false, logoCorner: 'top-right', churchNameLine: false, reference: 'Ann' },
  },
});
const picture = { bytes: new Uint8Array([1]), mimeType: 'image/jpeg' as const, width: 1080, height: 1080 };
/**
 * Nothing here differs from the opened post, which has a picture already, so no picture is due
 * until a test changes the words or sets `isRemade`.
 */
const unchanged: EditedPost = {
  ...{
    opened,
    words: 'Grace',
    caption: 'Hello',
    dueAt: opened.dueAt,
    design: opened.design,
    churchName: null,
  },
  ...{ drawn: null, isRemade: false, isPictureAhead: false, isApproval: false },
};
const timedSave = vi.mocked(saveSundayPostTimed);

beforeEach(() => {
  vi.clearAllMocks();
  useSundayPostsStore.setState({ posts: [opened] });
  vi.mocked(renderPostPicture).mockResolvedValue(picture);
  // Revision 4 instead of the opened 3 shows whether the words are saved on top of the new picture
  // or on the old post.
  vi.mocked(saveSundayPostPicture).mockResolvedValue({ ...opened, rev: 4 });
  timedSave.mockResolvedValue({ saved: opened, timeSet: null });
});

test('a new caption needs no new picture, and saving says that the words were looked at', async () => {
  await saveEditedPost({ ...unchanged, caption: 'Good morning', isApproval: true });
  expect(saveSundayPostPicture).not.toHaveBeenCalled();
  const change = { status: 'scheduled', caption: 'Good morning', flags: { checkAWord: false } };
  expect(timedSave).toHaveBeenCalledWith('a', change, { baseRev: 3 });
});

test('new words go with a new picture, which is based on the post as it was opened', async () => {
  await saveEditedPost({ ...unchanged, words: 'More grace' });
  expect(saveSundayPostPicture).toHaveBeenCalledWith('a', picture, { baseRev: 3 });
  expect(timedSave).toHaveBeenCalledWith(
    'a',
    {
      pictureText: 'More grace',
      sourceNote: null,
      altText: 'More grace. Ann.',
      flags: { checkAWord: false },
    },
    { baseRev: 4 },
  );
});

test('words of any length can be saved, with as much of them read out as is taken', async () => {
  // Each of these emoji takes two UTF-16 units. The cut goes by code points, so the length is
  // counted through a spread here too.
  await saveEditedPost({ ...unchanged, words: '🙏'.repeat(1500) });
  const altText = timedSave.mock.calls[0]?.[1].altText ?? '';
  expect([...altText]).toHaveLength(SUNDAY_POST_ALT_TEXT_MAX);
});

test('a post that was changed elsewhere keeps its picture', async () => {
  useSundayPostsStore.setState({ posts: [{ ...opened, rev: 5 }] });
  await expect(saveEditedPost({ ...unchanged, words: 'More grace' })).rejects.toMatchObject({
    code: 'STALE_POST',
  });
  expect(renderPostPicture).not.toHaveBeenCalled();
});

test('words that cannot be saved after their picture are tried twice, and then reported', async () => {
  // The failure is used up by the first save of the words. The second gets the default answer from
  // `beforeEach`, so the edit succeeds without an error.
  const offline = new SundayPostsApiError({ status: 0, code: 'NETWORK' });
  timedSave.mockRejectedValueOnce(offline);
  await saveEditedPost({ ...unchanged, words: 'More grace' });
  expect(timedSave).toHaveBeenCalledTimes(2);

  // From here both tries fail. `isRemade` makes a picture due although the words are unchanged;
  // without it there is no picture step, and the plain error would come out unwrapped.
  timedSave.mockRejectedValue(offline);
  await expect(saveEditedPost({ ...unchanged, isRemade: true })).rejects.toBeInstanceOf(WordsNotSavedError);
});
