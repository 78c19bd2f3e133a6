/*
 * Turns the one item from useWhatNeedsYou into a sentence and, where something can be done, a
 * button. The item is used twice: needsYouNoticeOf finds the words for it and actionOf the work
 * behind the button. The button needs both a label and an action, so a notice can also stand as
 * text alone.
 */
import { useState } from 'react';
import { Button, InlineNotice } from '@/components/ui';
import { useWhatNeedsYou } from '@/hooks/sundayPosts/useWhatNeedsYou';
import { openSignedInWebPage } from '@/services/account/openSignedInWebPage';
import { openPostInEditor } from '@/services/sundayPosts/editor/openPost';
import { refreshSundayPosts } from '@/services/sundayPosts/loading/loadSundayPosts';
import { holdPosts } from '@/services/sundayPosts/saving/holdPosts';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import type { CalendarDay } from '@/utils/sundayPosts/times/calendarDay';
import { needsYouNoticeOf } from '@/utils/sundayPosts/wording/needsYouNotices';
import { isNeedsYouProblem, type NeedsYou } from '@/utils/sundayPosts/wording/whatNeedsYou';

interface NeedsYouBannerProps {
  /** What makes the posts of that service, or null when they cannot be made. */
  makingOf(day: CalendarDay): (() => Promise<unknown>) | null;
}

/**
 * Returns the work without starting it, so it can be called while rendering. For 'noPosts' the
 * result may be null, which leaves the sentence without a button.
 */
function actionOf(item: NeedsYou, makingOf: NeedsYouBannerProps['makingOf']) {
  switch (item.kind) {
    case 'paused':
      return () => holdPosts(false);
    case 'failed':
    case 'held':
      return () => openPostInEditor(item.postId);
    case 'late':
      return refreshSundayPosts;
    case 'noPosts':
      return makingOf(item.dayKey);
    default:
      // Kinds not named above lead to the web page for social accounts, so a new kind ends up here
      // too unless it gets a case of its own.
      return () => openSignedInWebPage('/social-accounts');
  }
}

/** The one thing about the posts that a person has to see to, with its way out. */
export function NeedsYouBanner({ makingOf }: NeedsYouBannerProps) {
  const { item, now } = useWhatNeedsYou();
  const timeZone = useSundayPostsStore((state) => state.settings?.timeZone ?? null);
  const [isBusy, setBusy] = useState(false);
  // With no item, both this and the action stay empty, and no notice is drawn.
  const notice = item && needsYouNoticeOf(item, timeZone, now);
  const action = item && actionOf(item, makingOf);

  async function act() {
    setBusy(true);
    await action?.();
    setBusy(false);
  }

  // The status element stays in the page without a notice, because screen readers announce changes
  // inside a live region more reliably than a region that has just been added.
  return (
    <div role="status">
      {notice && (
        <InlineNotice tone={isNeedsYouProblem(item) ? 'error' : 'info'} className="mb-4 items-center">
          <div className="flex items-center gap-3">
            <p className="flex-1">{notice.sentence}</p>
            {notice.button && action && (
              <Button
                size="sm"
                variant="secondary"
                loading={isBusy}
                data-tour="sundayposts.needs-you"
                onClick={() => void act()}
              >
                {notice.button}
              </Button>
            )}
          </div>
        </InlineNotice>
      )}
    </div>
  );
}
