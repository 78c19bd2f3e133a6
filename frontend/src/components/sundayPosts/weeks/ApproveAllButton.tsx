/*
 * Approves the posts of a week that can be approved as they stand, in one go. approvableOf does
 * the picking, and the button runs it at the click on the posts it was given, so those waiting for
 * something else are left out.
 */
import { useState } from 'react';
import { Button } from '@/components/ui';
import { approveWeek } from '@/services/sundayPosts/weeks/approveWeek';
import { canPostOnItsOwn, useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { isWaitingPost } from '@/utils/sundayPosts/weeks/weekApproval';
import { cardLookOf } from '@/utils/sundayPosts/wording/cardLook';

/** Those that wait for nothing else. */
export const approvableOf = (posts: readonly SundayPost[]) =>
  posts.filter((post) => isWaitingPost(post) && cardLookOf(post, false).button === 'approve');

/** Approves all posts of a week that can be. */
export function ApproveAllButton({ posts }: { posts: readonly SundayPost[] }) {
  // Changes only the wording of the button, as the call to approveWeek is the same either way.
  const goOutByThemselves = useSundayPostsStore(canPostOnItsOwn);
  const [isBusy, setBusy] = useState(false);

  async function approve() {
    // Keeps the button loading until approveWeek has settled.
    setBusy(true);
    await approveWeek(approvableOf(posts), new Set());
    setBusy(false);
  }

  return (
    <Button
      size="sm"
      prominent
      loading={isBusy}
      data-tour="sundayposts.schedule-all"
      onClick={() => void approve()}
    >
      {goOutByThemselves ? 'Schedule all' : 'Approve all'}
    </Button>
  );
}
