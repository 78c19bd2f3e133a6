/*
 * Follows typed text from a field that still has the focus through to the save call. A post with a
 * design goes into the store and into the editor, a word is added to the line under the words, and
 * "Save" is pressed without leaving the field first. The mocked save then shows which design it
 * was handed.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { saveEditedPost } from '@/services/sundayPosts/editor/saveEditedPost';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { parseSundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { PostEditor } from './PostEditor';

// With spy set, the module keeps its real functions and records their calls, so the editor still
// runs the real checkedFlags.
vi.mock('@/services/sundayPosts/editor/saveEditedPost', { spy: true });
vi.mock('@/services/sundayPosts/backgrounds/postBackgrounds', { spy: true });

test('"Save" is there as soon as somebody types, and takes along what was typed last', async () => {
  const post = parseSundayPost({
    ...{ id: 'a', type: 'quote', status: 'draft', dueAt: '2027-03-02T12:00:00Z', caption: 'Hello', rev: 3 },
    ...{ pictureText: 'Grace', altText: 'Grace.', createdAt: '', updatedAt: '', pictureUrl: 'a.jpg' },
    flags: { checkAWord: false, guestSpeaker: false },
    design: {
      ...{ v: 1, size: 'square', look: 'classic', backgroundId: null, position: 'middle', textScale: 0 },
      ...{ logo: false, logoCorner: 'top-right', churchNameLine: false, reference: 'Ann' },
    },
  });
  useSundayPostsStore.setState({ posts: [post] });
  vi.mocked(saveEditedPost).mockResolvedValue({ saved: post, timeSet: null });
  vi.stubGlobal('appAPI', { notifyPresetEditorDirty() {} });
  render(<PostEditor post={post} platform="facebook" onPlatformChange={() => {}} />);

  await userEvent.click(screen.getByRole('button', { name: 'Line under the words' }));
  await userEvent.type(screen.getByRole('textbox', { name: 'Line under the words' }), ' Lee');
  const save = screen.getByRole<HTMLButtonElement>('button', { name: 'Save' });
  // Read while the field still has the focus, before its text reaches the draft.
  expect(save.disabled).toBe(false);
  await userEvent.click(save);
  await vi.waitFor(() => expect(saveEditedPost).toHaveBeenCalled());
  // Clicking moves the focus first, so "Ann" has become "Ann Lee" by the time the design is read.
  expect(vi.mocked(saveEditedPost).mock.calls[0]?.[0].design?.reference).toBe('Ann Lee');
});
