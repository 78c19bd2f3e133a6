/*
 * Sends the editor's saves, redraws and requests for other words through one gate, which turns
 * away a second action while one is running and makes a message of a failure. The draft and the
 * drawing come from their own hooks; this one reads them and, after a failed save, moves the draft
 * onto the newest copy of the post in the store. Copying the caption and closing the editor go
 * round the gate, so they work while it is busy.
 */
import { useEffect, useRef, useState } from 'react';
import { editErrorMessage } from '@/services/sundayPosts/editor/editErrorMessage';
import { openPostInEditor } from '@/services/sundayPosts/editor/openPost';
import { saveEditedPost, WordsNotSavedError } from '@/services/sundayPosts/editor/saveEditedPost';
import { saveSundayPost } from '@/services/sundayPosts/saving/saveSundayPost';
import { notify, notifyInfo } from '@/stores/notifications/notify';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { EDIT_POST_TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { POST_CARD_TEXTS } from '@/utils/sundayPosts/wording/postLooks';
import { formatPostDayHour, postDayKey } from '@/utils/sundayPosts/wording/postWording';
import { useOtherWords } from './useOtherWords';
import type { PostDrawing } from './usePostDrawing';
import type { PostEditDraft } from './usePostEditDraft';

export type EditBusyKind = 'keep' | 'approve' | 'remake' | 'save' | 'words' | 'verse';

/** Their failures leave the post as somebody else may have made it by now. */
const SAVING: readonly EditBusyKind[] = ['keep', 'approve', 'verse'];

const timeZone = () => useSundayPostsStore.getState().settings?.timeZone ?? null;

/** Unless the operator has gone on to another post meanwhile. */
function closeEditor(postId: string): void {
  const { editingPostId, setEditingPostId } = useSundayPostsStore.getState();
  if (editingPostId === postId) setEditingPostId(null);
}

/** What the editor does with its post, one thing at a time. */
export function usePostEditActions(
  post: SundayPost,
  draft: PostEditDraft,
  drawing: PostDrawing,
  churchName: string | null,
) {
  const [busy, setBusy] = useState<EditBusyKind | null>(null);
  const [message, setMessage] = useState<string | null>(null);
  // A ref beside the busy state, because two clicks can arrive before React renders again. The ref
  // stops the second at once.
  const isRunning = useRef(false);
  const wordOptions = useOtherWords(draft);

  useEffect(() => useSundayPostsStore.getState().setEditingBusy(busy !== null), [busy]);
  // An unmount in the middle of an action would otherwise leave the store saying that the editor
  // is busy.
  useEffect(() => () => useSundayPostsStore.getState().setEditingBusy(false), []);

  async function run(kind: EditBusyKind, fallback: string, work: () => Promise<void>): Promise<void> {
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(kind);
    setMessage(null);

    try {
      await work();
    } catch (failure) {
      setMessage(await editErrorMessage(failure, fallback, post));
      const newest = useSundayPostsStore.getState().posts.find(({ id }) => id === post.id);
      // Failures of the other kinds leave the draft as it is. A WordsNotSavedError also marks the
      // picture as ahead, which keeps the draft unsaved even where it equals the post.
      if (newest && SAVING.includes(kind))
        draft.rebase(newest, { isPictureAhead: failure instanceof WordsNotSavedError });
    } finally {
      isRunning.current = false;
      setBusy(null);
    }
  }

  async function save(isApproval: boolean): Promise<void> {
    const { opened, words, caption, dueAt, design, isPictureAhead } = draft;
    // The picture is null here when the draft has moved on since it was drawn.
    const { drawn, isRemade } = drawing;
    const { saved, timeSet } = await saveEditedPost({
      ...{ opened, words, caption, dueAt, design, churchName, drawn, isRemade, isPictureAhead, isApproval },
    });
    if (timeSet === 'now') notifyInfo(POST_CARD_TEXTS.goesOutNow);
    if (timeSet === 'moved') notifyInfo(`It goes out ${formatPostDayHour(saved.dueAt, timeZone())}.`);
    // Reached only when the save went through; a failure leaves the editor open with its message.
    closeEditor(post.id);
  }

  async function savePicture(): Promise<void> {
    // A picture already drawn for this draft is used again, so what is stored is what the preview
    // showed.
    const { bytes, mimeType } = await drawing.draw({ show: false, fresh: false });
    const suggestedName = `post-${postDayKey(draft.dueAt, timeZone())}-${post.type}.jpg`;
    const reply = await window.appAPI.saveImage({ bytes, mimeType, suggestedName });
    if (!reply.success) throw new Error('The picture was not saved');
    // A reply can be a success with nothing saved, which brings neither an error nor a notice.
    if (reply.saved) notify.flash(EDIT_POST_TEXTS.pictureSaved);
  }

  return {
    busy,
    message,
    wordOptions,
    keep: () => run('keep', EDIT_POST_TEXTS.keepFailed, () => save(false)),
    keepAndApprove: () => run('approve', EDIT_POST_TEXTS.keepFailed, () => save(true)),
    remake: () =>
      run('remake', EDIT_POST_TEXTS.remakeFailed, async () => {
        // Fresh makes it render even when the held picture still matches.
        await drawing.draw({ show: true, fresh: true });
      }),
    savePicture: () => run('save', EDIT_POST_TEXTS.saveFailed, savePicture),
    tryOtherWords: () =>
      run('words', EDIT_POST_TEXTS.tryOtherWordsFailed, async () => {
        // No new wording is not a failure: it gives a message but leaves draft and options alone.
        if ((await wordOptions.ask()) === 0) setMessage(EDIT_POST_TEXTS.noNewWords);
      }),
    looksRight: () =>
      run('verse', EDIT_POST_TEXTS.looksRightFailed, async () => {
        const saved = await saveSundayPost(post.id, { flags: { checkVerse: false } });
        // The draft now rests on the stored copy with its flag cleared, so its other edits are
        // compared with that one.
        draft.rebase(saved, { isPictureAhead: false });
      }),
    async copyCaption() {
      setMessage(null);
      try {
        await navigator.clipboard.writeText(draft.caption);
        notify.flash(EDIT_POST_TEXTS.copied);
      } catch {
        setMessage(EDIT_POST_TEXTS.copyFailed);
      }
    },
    done: () => openPostInEditor(null),
  };
}

export type PostEditActions = ReturnType<typeof usePostEditActions>;
