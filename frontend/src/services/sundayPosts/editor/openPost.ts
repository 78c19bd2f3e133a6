import { notify } from '@/stores/notifications/notify';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { EDIT_POST_TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';

/** Runs the action, unless the operator would rather keep what is not saved yet. */
export async function guardUnsavedEdit(action: () => void): Promise<void> {
  const { editingPostId, editingUnsaved } = useSundayPostsStore.getState();
  const mayLeave =
    editingPostId === null ||
    !editingUnsaved ||
    (await notify.confirm({
      message: EDIT_POST_TEXTS.leaveQuestion,
      confirmLabel: EDIT_POST_TEXTS.leaveYes,
      cancelLabel: EDIT_POST_TEXTS.leaveNo,
      danger: true,
    }));
  if (mayLeave) action();
}

/** Null goes back to the posts. */
export function openPostInEditor(postId: string | null): Promise<void> {
  return guardUnsavedEdit(() => useSundayPostsStore.getState().setEditingPostId(postId));
}
