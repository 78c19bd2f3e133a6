/*
 * Puts pausing on the left and the menu of the waiting week on the right, and draws nothing when
 * neither applies.
 */
import { CirclePause } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/components/ui';
import { holdPosts } from '@/services/sundayPosts/saving/holdPosts';
import { canPostOnItsOwn, useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { currentWaitingWeek, waitingPostsOf } from '@/utils/sundayPosts/weeks/weekApproval';
import { PostsMenu } from './PostsMenu';

/** What can be done about all the posts at once. */
export function PostsToolbar() {
  const { posts, firstLookDay } = useSundayPostsStore();
  // Needs a post that is already scheduled, as well as posts that go out on their own.
  const canPause = useSundayPostsStore(canPostOnItsOwn) && posts.some(({ status }) => status === 'scheduled');
  const [isPausing, setPausing] = useState(false);
  // The first-look day counts only while posts of it still wait; after that the current waiting
  // week takes its place.
  const isFirstLook = firstLookDay !== null && waitingPostsOf(posts, firstLookDay).length > 0;
  const waitingWeek = isFirstLook ? firstLookDay : currentWaitingWeek(posts, Date.now());
  if (!canPause && !waitingWeek) return null;

  async function pause() {
    setPausing(true);
    await holdPosts(true);
    setPausing(false);
  }

  // The empty span holds the left side, as a lone child would move there. The key gives each week
  // a menu of its own, so a guest choice isn't carried over to another week.
  return (
    <div className="flex items-center justify-between">
      {canPause ? (
        <Button variant="ghost" size="sm" icon={CirclePause} loading={isPausing} onClick={() => void pause()}>
          Pause all posts
        </Button>
      ) : (
        <span />
      )}
      {waitingWeek && <PostsMenu key={waitingWeek} day={waitingWeek} />}
    </div>
  );
}
