/*
 * Offers pausing all posts and reviewing the waiting week, each when it applies, and draws nothing
 * when neither does. Both are worked out from the posts in the store at each render.
 */
import { CirclePause, ListChecks } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/components/ui';
import { holdPosts } from '@/services/sundayPosts/holdPosts';
import { canPostOnItsOwn, useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { currentWaitingWeek } from '@/utils/sundayPosts/weekApproval';

/** What can be done about all the posts at once. */
export function PostsToolbar() {
  const { posts, openWeekApproval } = useSundayPostsStore();
  // Pausing makes sense when posts go out by themselves and at least one is scheduled. The hook
  // stands first in the condition, so it runs on every render as hooks must.
  const canPause = useSundayPostsStore(canPostOnItsOwn) && posts.some(({ status }) => status === 'scheduled');
  const [isPausing, setPausing] = useState(false);
  const waitingWeek = currentWaitingWeek(posts, Date.now());
  if (!canPause && !waitingWeek) return null;

  async function pause() {
    setPausing(true);
    await holdPosts(true);
    setPausing(false);
  }

  return (
    <div className="mb-4 flex">
      {canPause && (
        <Button variant="ghost" size="sm" icon={CirclePause} loading={isPausing} onClick={() => void pause()}>
          Pause all posts
        </Button>
      )}
      {waitingWeek && (
        <Button
          variant="secondary"
          size="sm"
          icon={ListChecks}
          onClick={() => openWeekApproval(waitingWeek)}
          className="ml-auto"
        >
          Review this week's posts
        </Button>
      )}
    </div>
  );
}
