import { Megaphone } from 'lucide-react';

import { TopBarButton } from '@/components/workspace/TopBarButton';
import { openSundayPosts } from '@/services/sundayPosts/openSundayPosts';
import { useAccountStore } from '@/stores/account/accountStore';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { SUNDAY_POSTS_NAME } from '@/utils/sundayPosts/postLooks';

/** Opens the church's posts, and tells when some wait. A guest has none. */
export function SundayPostsButton() {
  const isOpen = useUnifiedStore((state) => state.modals.sundayPostsOpen);
  const hasChurch = useAccountStore((state) => state.currentTeam !== null);
  const isReviewDue = useSundayPostsStore((state) =>
    state.posts.some(({ status }) => status === 'draft' || status === 'needs_check'),
  );
  if (!hasChurch || !window.appAPI.cloudSettings?.webApiUrl) return null;

  return (
    <span className="relative grid">
      <TopBarButton
        icon={Megaphone}
        label={isReviewDue ? `${SUNDAY_POSTS_NAME}, posts to review` : SUNDAY_POSTS_NAME}
        title={SUNDAY_POSTS_NAME}
        data-tour="topbar.sundayposts"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => openSundayPosts()}
      />
      {isReviewDue && (
        <span className="pointer-events-none absolute top-1 right-1 size-2 rounded-full bg-accent" />
      )}
    </span>
  );
}
