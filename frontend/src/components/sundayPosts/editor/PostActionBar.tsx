/*
 * Tells what needs attention about an open post and offers the buttons that save it. The state
 * word, the note and the line about accounts are worked out from the post and the store, while the
 * saving and its error message belong to the actions passed in. A locked post gets no buttons, and
 * if there is nothing to tell either, the bar disappears.
 */
import { Button, cn } from '@/components/ui';
import type { PostEditActions } from '@/hooks/sundayPosts/editor/usePostEditActions';
import { canPostOnItsOwn, useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { EDIT_POST_TEXTS as TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';
import { postsToLine } from '@/utils/sundayPosts/editor/postsToLine';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { approveWordOf, hasNotSureReason } from '@/utils/sundayPosts/wording/postActions';
import {
  FAIL_SENTENCES,
  HELD_NOTES,
  isAttentionTone,
  postStatusLook,
  TONE_TEXT_CLASSES,
} from '@/utils/sundayPosts/wording/postLooks';

/**
 * Indexed by the result of approveWordOf, so the button says what approving would lead to at the
 * chosen time.
 */
const APPROVE_LABELS = {
  approve: TEXTS.saveAndApprove,
  schedule: TEXTS.saveAndSchedule,
  postNow: TEXTS.saveAndPostNow,
};

interface PostActionBarProps {
  post: SundayPost;
  /**
   * Passed apart from the post's own due time; the label of the approve button is chosen by this
   * one.
   */
  dueAt: string;
  actions: PostEditActions;
  /**
   * Takes the buttons away. They are also absent, without a lock, for a post on which
   * hasNotSureReason is true.
   */
  isLocked: boolean;
  /** What it holds now must not go out. */
  isBlocked: boolean;
  /**
   * Disables plain saving only, because a post without changes can still be approved.
   */
  hasNothingToSave: boolean;
  canApprove: boolean;
}

/** What there is to know of the post, and the buttons that save it. */
export function PostActionBar(props: PostActionBarProps) {
  const { post, dueAt, actions, isLocked, isBlocked, hasNothingToSave, canApprove } = props;
  const goesOutByItself = useSundayPostsStore(canPostOnItsOwn);
  const accounts = useSundayPostsStore((state) => state.socialAccounts);
  // Names the action under way, or is null. Either action disables both buttons, but only the one
  // that was pressed shows that it is loading.
  const { busy, message } = actions;

  const look = postStatusLook(post, goesOutByItself);
  // A state that needs no attention is not spelled out, so an ordinary post shows no state word.
  const isLookShown = isAttentionTone(look.tone);
  // A failed post without a recorded reason gets the sentence for "other".
  const failNote = post.status === 'failed' ? FAIL_SENTENCES[post.publish?.reason ?? 'other'] : null;
  // A failure outranks a hold: if a post is both, only the failure sentence is shown.
  const note = failNote ?? (post.held ? HELD_NOTES[post.held.reason ?? ''] : null);
  const line = postsToLine(post, accounts);
  if (isLocked && !isLookShown && !note && !line && !message) return null;

  // Uses the clock at the time of rendering, so the label does not change by itself as the due
  // time passes; it takes another render.
  const approveWord = approveWordOf(dueAt, Date.now(), goesOutByItself);
  return (
    <section aria-label={TEXTS.detailsLabel} className="border-b p-3">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <div className="min-w-40 flex-1 text-caption text-secondary">
          {(isLookShown || note) && (
            <p>
              {isLookShown && (
                <strong className={cn('mr-2 font-semibold', TONE_TEXT_CLASSES[look.tone])}>
                  {look.word}
                </strong>
              )}
              {note}
            </p>
          )}
          {line && <p>{line}</p>}
        </div>
        {!isLocked && !hasNotSureReason(post) && (
          <div className="flex flex-wrap gap-2">
            <Button
              size="sm"
              variant={canApprove ? 'secondary' : 'primary'}
              loading={busy === 'keep'}
              disabled={busy !== null || isBlocked || hasNothingToSave}
              data-tour="sundayposts.edit-approve"
              onClick={actions.keep}
            >
              {TEXTS.save}
            </Button>
            {canApprove && (
              <Button
                size="sm"
                loading={busy === 'approve'}
                disabled={busy !== null || isBlocked}
                data-tour="sundayposts.edit-save-approve"
                onClick={actions.keepAndApprove}
              >
                {APPROVE_LABELS[approveWord]}
              </Button>
            )}
          </div>
        )}
      </div>
      {message && (
        <p role="alert" className="mt-2 text-caption text-error">
          {message}
        </p>
      )}
    </section>
  );
}
