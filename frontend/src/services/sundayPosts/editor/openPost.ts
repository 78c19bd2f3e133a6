import { notify } from '@/stores/notifications/notify';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { EDIT_POST_TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';

/** Answers whether the open post may close. The operator may rather keep what is not saved yet. */
export async function settleUnsavedEdit(): Promise<boolean> {
  const { editingPostId, editingUnsaved } = useSundayPostsStore.getState();
  return (
    editingPostId === null ||
    !editingUnsaved ||
    notify.confirm({
      message: EDIT_POST_TEXTS.leaveQuestion,
      confirmLabel: EDIT_POST_TEXTS.leaveYes,
      cancelLabel: EDIT_POST_TEXTS.leaveNo,
      danger: true,
    })
  );
}

export async function guardUnsavedEdit(action: () => void): Promise<void> {
  if (await settleUnsavedEdit()) action();
}

/** Null goes back to the posts. */
export function openPostInEditor(postId: string | null): Promise<void> {
  return guardUnsavedEdit(() => useSundayPostsStore.getState().setEditingPostId(postId));
}
