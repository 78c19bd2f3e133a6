/*
 * Covers its container with the waiting posts of one service day and approves or skips them
 * together. Posts start out ticked and only the unticked ids are stored, so a post that joins
 * later counts as ticked. Approving and skipping both go through run, which holds the shown list
 * still until the work ends. The store knows which post is open for editing, and meanwhile this
 * view is inert. Once no post is left waiting, it closes itself.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { Button, useEscapeLayer } from '@/components/ui';
import { approveWeek } from '@/services/sundayPosts/weeks/approveWeek';
import { skipWeek } from '@/services/sundayPosts/weeks/changeWeek';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import type { CalendarDay } from '@/utils/sundayPosts/times/calendarDay';
import { waitingPostsOf } from '@/utils/sundayPosts/weeks/weekApproval';
import { formatDayKeyLong } from '@/utils/sundayPosts/wording/postWording';
import { ApprovalCard } from './ApprovalCard';

/**
 * With 4 ticked and 1 unticked the button reads "Approve 4, skip 1"; with none unticked the second
 * half is left out.
 */
function approveLabel(ticked: number, skipped: number): string {
  if (ticked === 0) return 'Approve';
  return skipped > 0 ? `Approve ${ticked}, skip ${skipped}` : `Approve ${ticked}`;
}

/** A whole week of posts, to be approved in one go. Give each week a view of its own. */
export function WeekApprovalView({ day, timeZone }: { day: CalendarDay; timeZone: string | null }) {
  const { posts, editingPostId, setEditingPostId, closeWeekApproval } = useSundayPostsStore();
  const viewRef = useRef<HTMLElement>(null);
  // The post that was open when the focus effect last ran.
  const lastOpen = useRef<string | null>(null);
  const [unticked, setUnticked] = useState<ReadonlySet<string>>(new Set());
  /** The week as it was when a run began, so that no card jumps under it. */
  const [frozen, setFrozen] = useState<readonly SundayPost[] | null>(null);
  const isBusy = frozen !== null;
  const shown = frozen ?? waitingPostsOf(posts, day);
  const skipped = shown.filter(({ id }) => unticked.has(id)).length;
  // Posts without a picture have no tick box and are left out of this count. Of five posts, one
  // without a picture and one unticked, 3 count as ticked and 1 as skipped.
  const ticked = shown.filter(({ id, pictureUrl }) => pictureUrl !== null && !unticked.has(id)).length;
  const isEmpty = shown.length === 0;

  // This view takes Escape only while no post is open and no run is under way.
  useEscapeLayer(editingPostId === null && !isBusy, closeWeekApproval, 'dialog');

  // During a run the frozen list keeps this from firing, even if the store has already emptied the
  // week.
  useEffect(() => {
    if (isEmpty) closeWeekApproval();
  }, [isEmpty, closeWeekApproval]);

  // When an open post is closed, focus returns to its card, or to the whole view if the card is
  // gone. On first showing and after a run no post was open before, so the view itself takes the
  // focus.
  useLayoutEffect(() => {
    const closed = lastOpen.current;
    // Must come before the early return, or the id of a post just opened would not be remembered
    // for its closing.
    lastOpen.current = editingPostId;
    if (editingPostId || isBusy) return;
    const card =
      closed &&
      viewRef.current?.querySelector<HTMLElement>(`[data-approval-post-id="${CSS.escape(closed)}"]`);
    (card || viewRef.current)?.focus({ preventScroll: true });
  }, [editingPostId, isBusy]);

  async function run(work: () => Promise<boolean>) {
    if (isBusy) return;
    setFrozen(shown);
    const isFinished = await work();
    setFrozen(null);
    // The store is read afresh because another day may have been opened during the wait, and this
    // run must not close that one.
    if (isFinished && useSundayPostsStore.getState().weekApprovalDay === day) closeWeekApproval();
  }

  function toggle(postId: string) {
    const next = new Set(unticked);
    // Set.delete returns false for an id that was not there, which is then added. Working on a
    // copy gives React a new object to notice.
    if (!next.delete(postId)) next.add(postId);
    setUnticked(next);
  }

  return (
    <section
      ref={viewRef}
      aria-label="Approve this week's posts"
      tabIndex={-1}
      inert={editingPostId !== null}
      data-tour="sundayposts.approve-week-view"
      className="absolute inset-0 z-(--z-raised) flex flex-col rounded-[inherit] bg-surface-1 outline-none"
    >
      <header className="shrink-0 border-b px-7 py-4">
        <h2 className="text-h4 font-semibold">Approve this week's posts</h2>
        <p className="mt-0.5 text-control text-secondary">
          From the service on {formatDayKeyLong(day)}. Untick what should not go out.
        </p>
      </header>
      <ul
        aria-label="Posts to approve"
        className="grid min-h-0 flex-1 auto-rows-min grid-cols-[repeat(auto-fill,minmax(190px,1fr))] gap-3 overflow-y-auto px-7 py-5"
      >
        {shown.map((post) => (
          <ApprovalCard
            key={post.id}
            post={post}
            timeZone={timeZone}
            isTicked={!unticked.has(post.id)}
            disabled={isBusy}
            onToggle={toggle}
            onOpen={setEditingPostId}
          />
        ))}
      </ul>
      <footer className="flex shrink-0 items-center gap-2 border-t px-7 py-3">
        <Button
          variant="ghost"
          disabled={isBusy}
          data-tour="sundayposts.approve-week-skip"
          onClick={() => void run(() => skipWeek(day))}
        >
          Skip this week
        </Button>
        <Button
          variant="secondary"
          disabled={isBusy}
          data-tour="sundayposts.approve-week-not-now"
          onClick={closeWeekApproval}
          className="ml-auto"
        >
          Not now
        </Button>
        <Button
          prominent
          loading={isBusy}
          disabled={ticked === 0}
          data-tour="sundayposts.approve-week"
          onClick={() => void run(() => approveWeek(shown, unticked))}
        >
          {approveLabel(ticked, skipped)}
        </Button>
      </footer>
    </section>
  );
}
