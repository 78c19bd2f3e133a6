/*
 * Shows the posts of one week as cards under a heading, together with either the progress of
 * making them or a button that starts it. Progress comes from the shared store under the id of the
 * day's service, while the earlier prop brings the actions and the key of the service being worked
 * on. Without that prop there is no button. A week marked for a first look scrolls itself into
 * view once its posts are there.
 */
import { RotateCcw, Sparkles } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { Button, Spinner } from '@/components/ui';
import type { EarlierServices } from '@/hooks/sundayPosts/useEarlierServices';
import { openPostInEditor } from '@/services/sundayPosts/editor/openPost';
import type { PastServiceRow } from '@/services/sundayPosts/past/listOfferedServices';
import { notify } from '@/stores/notifications/notify';
import { type MakingProgress, useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { serviceIdOfDay } from '@/utils/sundayPosts/postIds';
import { type PostWeek, remakeQuestion, weekSentence } from '@/utils/sundayPosts/postWeeks';
import { formatDayKeyLong } from '@/utils/sundayPosts/postWording';
import { remakePlan } from '@/utils/sundayPosts/remakePlan';
import { PostCard } from './PostCard';

interface WeekSectionProps {
  week: PostWeek<PastServiceRow>;
  timeZone: string | null;
  /** Absent for weeks that are only looked at. */
  earlier?: EarlierServices;
}

function makingSentence({ stage, done, total }: MakingProgress): string {
  if (stage === 'writing') return 'Writing your posts';
  if (stage === 'stories') return 'Making your stories';
  // The count is of finished pictures, so the one in work is one higher: 2 done of 5 reads "Making
  // picture 3 of 5". The minimum keeps 5 done of 5 from reading as picture 6.
  return `Making picture ${Math.min(done + 1, total)} of ${total}`;
}

function MakePostsButton({ week, earlier }: { week: PostWeek<PastServiceRow>; earlier: EarlierServices }) {
  const { day, posts, source } = week;
  // A day that is owed a remake gets the second button below even when it has no posts, or none
  // that would be replaced.
  const isOwed = useSundayPostsStore((state) => day !== null && state.remakeOwed.includes(day));
  // Both are needed: the day to look up what is owed, the source as the service that posts are
  // made of.
  if (!day || !source) return null;

  // Any key disables the button, not only the one of this week's service.
  const isBusy = earlier.makingKey !== null;
  if (posts.length === 0 && !isOwed) {
    return (
      <Button
        size="sm"
        icon={Sparkles}
        disabled={isBusy}
        data-tour="sundayposts.history-make-posts"
        onClick={() => void earlier.make(source)}
      >
        Make posts
      </Button>
    );
  }

  const plan = remakePlan(posts);
  // Making new posts would replace nothing here, and nothing is owed, so there is no button.
  if (plan.replace.length === 0 && !isOwed) return null;

  async function remake(service: PastServiceRow) {
    // The question is built from the same plan that decided whether the button is shown.
    const isConfirmed = await notify.confirm({
      title: 'Make new posts?',
      message: remakeQuestion(formatDayKeyLong(service.day), plan),
      confirmLabel: 'Make new posts',
    });
    // Declining changes nothing. The refill flag tells the remake that this day was owed one.
    if (isConfirmed) await earlier.remake(service, { refill: isOwed });
  }

  return (
    <Button
      size="sm"
      variant="ghost"
      icon={RotateCcw}
      disabled={isBusy}
      data-tour="sundayposts.week-make-new-posts"
      onClick={() => void remake(source)}
    >
      Make new posts
    </Button>
  );
}

/** The posts of one service, or what they can be made of. */
export function WeekSection({ week, timeZone, earlier }: WeekSectionProps) {
  const { day, posts, source } = week;
  const ref = useRef<HTMLElement>(null);
  // Undefined when nothing is being made for this day, and for the group of posts without a day.
  const making = useSundayPostsStore((state) => (day ? state.making[serviceIdOfDay(day)] : undefined));
  const isFirstLook = useSundayPostsStore((state) => day !== null && state.firstLookDay === day);
  // Covers the time in which the service has been asked for but the store holds no progress yet;
  // the header then says that it is being made ready.
  const isAsked = source !== null && earlier?.makingKey === source.key;

  // Waits for the first posts, since an empty section is not worth scrolling to. Clearing the mark
  // afterwards keeps later changes in the number of posts from pulling the page back here.
  useEffect(() => {
    if (!isFirstLook || posts.length === 0) return;
    ref.current?.scrollIntoView({ block: 'nearest' });
    useSundayPostsStore.getState().setFirstLookDay(null);
  }, [isFirstLook, posts.length]);

  return (
    <section ref={ref} aria-label={day ? formatDayKeyLong(day) : 'Other posts'} className="mb-8">
      <header className="mb-3 flex min-h-8 items-center gap-3">
        <div className="min-w-0 flex-1">
          <h3 className="text-small font-semibold">{day ? formatDayKeyLong(day) : 'Other posts'}</h3>
          <p className="text-caption text-tertiary">{weekSentence(week)}</p>
        </div>
        {making || isAsked ? (
          <p className="flex items-center gap-2 text-caption text-secondary">
            <Spinner size="xs" label="" />
            {making ? makingSentence(making) : 'Getting the service ready'}
          </p>
        ) : (
          earlier && <MakePostsButton week={week} earlier={earlier} />
        )}
      </header>
      <div className="grid grid-cols-[repeat(auto-fill,minmax(156px,1fr))] gap-3">
        {posts.map((post) => (
          <PostCard
            key={post.id}
            post={post}
            timeZone={timeZone}
            // What was skipped can be brought back as long as its day has not come.
            readOnly={!earlier && Date.parse(post.dueAt) < Date.now()}
            onOpen={(postId) => void openPostInEditor(postId)}
          />
        ))}
      </div>
    </section>
  );
}
