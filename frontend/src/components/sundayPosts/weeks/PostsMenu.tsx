/*
 * Offers the actions for one week, worked out from its open posts in the store. Review needs a
 * waiting post and skipping needs an open one, while the guest speaker entry is there regardless.
 * Skipping and the guest mark both go through run, so they share one busy state on the button.
 */
import { ChevronDown, ListChecks, Mic, SkipForward } from 'lucide-react';
import { useState } from 'react';
import { Button, Menu } from '@/components/ui';
import { setGuestSpeaker, skipWeek } from '@/services/sundayPosts/weeks/changeWeek';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import type { CalendarDay } from '@/utils/sundayPosts/times/calendarDay';
import { isOpenPost, isWaitingPost, postsOfDay } from '@/utils/sundayPosts/weeks/weekApproval';

/** What can be done about the week that waits. */
export function PostsMenu({ day }: { day: CalendarDay }) {
  const { posts, openWeekApproval } = useSundayPostsStore();
  const open = postsOfDay(posts, day).filter(isOpenPost);
  /** What was just chosen, until every post says so. */
  const [chosenGuest, setChosenGuest] = useState<boolean | null>(null);
  const [isBusy, setBusy] = useState(false);
  // The fresh choice wins while there is one. Otherwise the tick needs the flag on every open
  // post: two out of three leave it off. The length check matters because every() is true for an
  // empty list.
  const isGuest = chosenGuest ?? (open.length > 0 && open.every(({ flags }) => flags.guestSpeaker));

  async function run(work: () => Promise<unknown>) {
    setBusy(true);
    await work();
    setBusy(false);
    // Dropped only after the work has settled, so the tick doesn't jump back to the old flags
    // while they are being changed. From here on the posts decide again.
    setChosenGuest(null);
  }

  // Both lines read isGuest from the same render, so setting the choice first doesn't turn the
  // second value around.
  function toggleGuest() {
    setChosenGuest(!isGuest);
    void run(() => setGuestSpeaker(open, !isGuest));
  }

  return (
    <Menu
      ariaLabel="More for this week's posts"
      align="end"
      items={[
        open.some(isWaitingPost) && {
          label: "Review this week's posts",
          icon: ListChecks,
          onSelect: () => openWeekApproval(day),
        },
        open.length > 0 && {
          label: 'Skip this week',
          icon: SkipForward,
          onSelect: () => void run(() => skipWeek(day)),
        },
        { label: 'A guest speaker spoke', icon: Mic, checked: isGuest, onSelect: toggleGuest },
      ]}
      trigger={(menu) => (
        <Button
          {...menu}
          variant="ghost"
          size="sm"
          rightIcon={ChevronDown}
          aria-label="More for this week's posts"
          data-tour="sundayposts.posts-more-menu"
          loading={isBusy}
        >
          This week
        </Button>
      )}
    />
  );
}
