/*
 * Draws the top bar's button for the posts, with a dot and a spoken hint when something waits. The
 * store and useWhatNeedsYou supply the state, newsOf reduces it to one short phrase, and that
 * phrase decides both the label and whether the dot shows. Without posts there is no button.
 */
import { Megaphone } from 'lucide-react';
import { cn } from '@/components/ui';
import { TopBarButton } from '@/components/workspace/TopBarButton';
import { useHasPosts } from '@/hooks/sundayPosts/useHasPosts';
import { useSocialAccounts } from '@/hooks/sundayPosts/useSocialAccounts';
import { useWhatNeedsYou } from '@/hooks/sundayPosts/useWhatNeedsYou';
import { openSundayPosts } from '@/services/sundayPosts/openSundayPosts';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isRecentPost, isWaitingPost } from '@/utils/sundayPosts/weeks/weekApproval';
import { SUNDAY_POSTS_NAME } from '@/utils/sundayPosts/wording/postLooks';
import { isNeedsYouProblem, type NeedsYou } from '@/utils/sundayPosts/wording/whatNeedsYou';

/**
 * The most pressing news wins: a problem hides a due review, and a review hides a lesser task.
 * With none of them the result is null.
 */
function newsOf(item: NeedsYou | null, isReviewDue: boolean): string | null {
  if (item && isNeedsYouProblem(item)) return 'something needs you';
  if (isReviewDue) return 'posts to review';
  return item && 'one thing to do';
}

/** Opens the church's posts, and tells when some wait. */
export function SundayPostsButton() {
  const isOpen = useUnifiedStore((state) => state.modals.sundayPostsOpen);
  const hasPosts = useHasPosts();
  // Yields a plain boolean, so other changes to the posts do not redraw the button through this
  // selector.
  const isReviewDue = useSundayPostsStore((state) =>
    state.posts.some((post) => isWaitingPost(post) && isRecentPost(post, Date.now())),
  );
  const isOn = useSundayPostsStore((state) => state.settings?.enabled === true);
  const { item } = useWhatNeedsYou();
  // Must stay above the early return, as a hook has to run on every render; it is disabled instead
  // when posts are off or absent.
  useSocialAccounts({ enabled: isOn && hasPosts });
  if (!hasPosts) return null;

  const isProblem = item !== null && isNeedsYouProblem(item);
  const news = newsOf(item, isReviewDue);
  return (
    <span className="relative grid">
      <TopBarButton
        icon={Megaphone}
        label={news ? `${SUNDAY_POSTS_NAME}, ${news}` : SUNDAY_POSTS_NAME}
        title={SUNDAY_POSTS_NAME}
        data-tour="topbar.sundayposts"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => openSundayPosts()}
      />
      {news && (
        <span
          className={cn(
            'pointer-events-none absolute top-1 right-1 size-2 rounded-full',
            isProblem ? 'bg-error' : 'bg-accent',
          )}
        />
      )}
    </span>
  );
}
