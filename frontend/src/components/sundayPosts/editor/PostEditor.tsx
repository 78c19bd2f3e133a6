/*
 * Joins the draft of one post, its drawing and the actions on it, and hands all three to the bar,
 * the preview and the side panel. Changes go into the draft, the drawing is made from the draft's
 * words and design, and the actions work on both. From these the editor derives what is locked,
 * blocked or unsaved, so that its children agree. The side panel holds either the style settings
 * or the word options, never both.
 */
import type { SocialPlatform } from '@cloud/sundayPosts';
import { type FormEvent, useState } from 'react';
import { usePostDrawing } from '@/hooks/sundayPosts/editor/usePostDrawing';
import { usePostEditActions } from '@/hooks/sundayPosts/editor/usePostEditActions';
import { usePostEditDraft } from '@/hooks/sundayPosts/editor/usePostEditDraft';
import { useUndoKeys } from '@/hooks/workspace/useUndoKeys';
import { currentChurchName } from '@/services/sundayPosts/churchName';
import { rewordsPicture } from '@/services/sundayPosts/editor/askOtherWords';
import { checkedFlags } from '@/services/sundayPosts/editor/saveEditedPost';
import { useAccountStore } from '@/stores/account/accountStore';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { captionNote } from '@/utils/sundayPosts/editor/captionNote';
import { EDIT_POST_TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';
import { isStoryPost } from '@/utils/sundayPosts/records/postIds';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { PostActionBar } from './PostActionBar';
import { PreviewToolbar } from './PreviewToolbar';
import { PostPreviewColumn } from './preview/PostPreviewColumn';
import { PostStylePanel } from './style/PostStylePanel';
import { WordOptionsPanel } from './style/WordOptionsPanel';

/**
 * A status with no entry here leaves the post open to change. For the two listed, having a note is
 * itself what locks the post.
 */
const LOCKED_NOTES: Partial<Record<SundayPost['status'], string>> = {
  publishing: EDIT_POST_TEXTS.lockedGoingOut,
  posted: EDIT_POST_TEXTS.lockedPosted,
};

/** The draft hears of their text only when they are left, which pressing "Save" does. */
const LATE_FIELDS = '[contenteditable], [data-commits-late]';

interface PostEditorProps {
  post: SundayPost;
  platform: SocialPlatform;
  onPlatformChange(platform: SocialPlatform): void;
}

/** One post, open to be changed. Give each post an editor of its own. */
export function PostEditor({ post, platform, onPlatformChange }: PostEditorProps) {
  const churchName = useAccountStore(currentChurchName);
  // Covers changes that have already reached the draft; text still being typed is covered by
  // hasTyped below.
  const isUnsaved = useSundayPostsStore((state) => state.editingUnsaved);
  const draft = usePostEditDraft(post);
  const { design, words, caption, opened } = draft;
  const drawing = usePostDrawing({ type: post.type, words, design, churchName: churchName ?? undefined });
  const actions = usePostEditActions(post, draft, drawing, churchName);
  // Turns true at the first input in a late field and is not set back here, so it lasts as long as
  // this mounted editor. Without it "Save" would stay disabled during typing, and the click that
  // commits the text could not happen.
  const [hasTyped, setTyped] = useState(false);

  const lockedNote = LOCKED_NOTES[post.status] ?? null;
  const isLocked = lockedNote !== null;
  const isStory = isStoryPost(post);
  const canEdit = !isLocked && actions.busy === null;
  // Blank words block a picture only if it is drawn from a design. Three spaces trim to nothing
  // and block it, while a post without a design may have no words at all.
  const isDrawBlocked = design !== null && words.trim() === '';
  // Goes by the status the post had when the draft opened it, whereas the lock goes by the post
  // passed in.
  const isWaiting = opened.status === 'draft' || opened.status === 'needs_check';

  // Takes the same flag as the panels, so the keys cannot undo anything while the post is locked
  // or an action runs.
  useUndoKeys(canEdit, draft);

  // Input events bubble up to the wrapper, so one handler serves the fields of both columns. The
  // closest call also finds a late field when the event comes from an element inside it.
  function onInput({ target }: FormEvent) {
    if (target instanceof Element && target.closest(LATE_FIELDS)) setTyped(true);
  }

  return (
    <div role="none" className="flex min-w-0 flex-1" onInput={onInput}>
      <div className="flex min-w-0 flex-1 flex-col">
        <PostActionBar
          {...{ post, actions, isLocked }}
          dueAt={draft.dueAt}
          isBlocked={isDrawBlocked || (captionNote(caption)?.isTooLong ?? false)}
          hasNothingToSave={!isUnsaved && !hasTyped && !drawing.isRemade && !checkedFlags(opened)}
          canApprove={isWaiting && (design !== null || opened.pictureUrl !== null)}
        />
        <PostPreviewColumn
          {...{ post, draft, drawing, actions, churchName, lockedNote, platform, isStory }}
          toolbar={
            <PreviewToolbar
              {...{ post, draft, actions, isStory, isLocked, isDrawBlocked, platform, onPlatformChange }}
            />
          }
        />
      </div>
      {actions.wordOptions.isOpen ? (
        <WordOptionsPanel
          {...{ words, caption }}
          wordOptions={actions.wordOptions}
          showPictureWords={rewordsPicture(draft)}
          isAsking={actions.busy === 'words'}
          disabled={!canEdit}
          onShowMore={actions.tryOtherWords}
        />
      ) : (
        <PostStylePanel
          postId={post.id}
          postType={post.type}
          draft={draft}
          churchName={churchName}
          disabled={!canEdit}
        />
      )}
    </div>
  );
}
