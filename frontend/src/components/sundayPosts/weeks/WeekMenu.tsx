/*
 * Shows the "More" menu for one week of posts, offering to make its posts again or to skip it.
 * Both choices come from the week's posts and the store's remakeOwed list; when neither applies,
 * nothing is drawn. Making again asks for confirmation first and then goes through earlier.remake,
 * while skipping calls skipWeek straight away. Both items are disabled while earlier.makingKey is
 * set.
 */
import { Ellipsis, RotateCcw, SkipForward } from 'lucide-react';
import { IconButton, Menu } from '@/components/ui';
import type { EarlierServices } from '@/hooks/sundayPosts/useEarlierServices';
import type { PastServiceRow } from '@/services/sundayPosts/past/listOfferedServices';
import { skipWeek } from '@/services/sundayPosts/weeks/changeWeek';
import { notify, notifyWarning } from '@/stores/notifications/notify';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import type { PostWeek } from '@/utils/sundayPosts/weeks/postWeeks';
import { remakePlan } from '@/utils/sundayPosts/weeks/remakePlan';
import { isOpenPost } from '@/utils/sundayPosts/weeks/weekApproval';
import { remakeQuestion } from '@/utils/sundayPosts/weeks/weekTexts';

interface WeekMenuProps {
  week: PostWeek<PastServiceRow>;
  title: string;
  earlier: EarlierServices;
}

/** What can be done about a week as a whole. */
export function WeekMenu({ week: { day, posts, remake }, title, earlier }: WeekMenuProps) {
  // A week without a day can't be owed a remake, since remakeOwed is looked up by day.
  const isOwed = useSundayPostsStore((state) => day !== null && state.remakeOwed.includes(day));
  const isLocked = earlier.makingKey !== null;
  const plan = remakePlan(posts);
  // A remake source is not enough by itself. With no day in remakeOwed and an empty plan.replace
  // the item stays away, as there would be nothing to replace or refill.
  const canRemake = remake !== null && (isOwed || plan.replace.length > 0);
  const canSkip = posts.some(isOpenPost);
  // This return has to stay below the store hook, because React needs the same hooks in each
  // render. It also narrows day to a value that skipWeek can take.
  if (!day || !(canRemake || canSkip)) return null;

  async function makeAgain(service: PastServiceRow) {
    const isConfirmed = await notify.confirm({
      title: 'Make new posts?',
      message: remakeQuestion(title, plan),
      confirmLabel: 'Make new posts',
    });
    if (!isConfirmed) return;
    // Another making can start while the question is open, after the item was enabled, so the
    // result is checked here too. The refill flag is the one from the render in which the item was
    // picked.
    const isStarted = await earlier.remake(service, { refill: isOwed });
    if (!isStarted) notifyWarning('Other posts are being made. Try again when they are done.');
  }

  const label = `More for ${title}`;
  return (
    <Menu
      ariaLabel={label}
      align="end"
      items={[
        canRemake && {
          label: 'Make new posts',
          subtitle: "Replaces the posts that haven't gone out yet.",
          icon: RotateCcw,
          dataTour: 'sundayposts.week-make-new-posts',
          disabled: isLocked,
          onSelect: () => void makeAgain(remake),
        },
        canSkip && {
          label: 'Skip this week',
          subtitle: 'Nothing from this service will be posted.',
          icon: SkipForward,
          dataTour: 'sundayposts.week-skip',
          disabled: isLocked,
          onSelect: () => void skipWeek(day),
        },
      ]}
      trigger={(menu) => (
        <IconButton
          {...menu}
          icon={Ellipsis}
          size="sm"
          label={label}
          title="More"
          data-tour="sundayposts.week-menu"
        />
      )}
    />
  );
}
