/*
 * Draws one week as a header with a single main action, and below it a grid of posts that folds
 * away. The making state comes from useMakingReveal, which is told whether the running job belongs
 * to this week; it decides the status sentence, the forced opening and which action is offered.
 * Weeks that are bright or being made are held open, and the others follow the user's toggle.
 * Read-only weeks can at most bring posts back, and have no WeekMenu.
 */
import { ChevronDown, Sparkles } from 'lucide-react';
import { useEffect, useId, useRef, useState } from 'react';
import { Button, cn, Disclosure, Spinner } from '@/components/ui';
import type { EarlierServices } from '@/hooks/sundayPosts/useEarlierServices';
import { useMakingReveal } from '@/hooks/sundayPosts/useMakingReveal';
import { openPostInEditor } from '@/services/sundayPosts/editor/openPost';
import type { PastServiceRow } from '@/services/sundayPosts/past/listOfferedServices';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import type { PostWeek } from '@/utils/sundayPosts/weeks/postWeeks';
import { canBringBack } from '@/utils/sundayPosts/weeks/weekApproval';
import { weekSentence } from '@/utils/sundayPosts/weeks/weekTexts';
import { formatDayKeyLong } from '@/utils/sundayPosts/wording/postWording';
import { ApproveAllButton, approvableOf } from './ApproveAllButton';
import { BringBackButton } from './BringBackButton';
import { PostGrid } from './PostGrid';
import { WeekMenu } from './WeekMenu';

/**
 * The parent owns the earlier object, whose one makingKey tells each section given it whether a
 * job is running and for which service.
 */
interface WeekSectionProps {
  week: PostWeek<PastServiceRow>;
  timeZone: string | null;
  earlier: EarlierServices;
  /** Of weeks that are over. */
  readOnly: boolean;
}

/** The posts of one service, or what they can be made of. */
export function WeekSection({ week, timeZone, earlier, readOnly }: WeekSectionProps) {
  const { day, posts, ready, remake, isBright } = week;
  const ref = useRef<HTMLElement>(null);
  const gridId = useId();
  const title = day ? formatDayKeyLong(day) : 'Other posts';
  // The null check keeps the section without a day from matching a firstLookDay that is itself
  // null.
  const isFirstLook = useSundayPostsStore((state) => day !== null && state.firstLookDay === day);
  // The running job counts as this week's if its key is that of the service to make from or of the
  // one to remake from. A job for another week leaves this false, though it still disables "Make
  // posts" below.
  const isAsked = earlier.makingKey !== null && [ready?.key, remake?.key].includes(earlier.makingKey);
  const { isMaking, isSettling, sentence, reveal } = useMakingReveal(week, isAsked);

  const mustBeOpen = isBright || isMaking;
  // The user's own choice lives in isOpen, apart from mustBeOpen, so that it can outlast the time
  // in which the section is held open.
  const [isOpen, setOpen] = useState(mustBeOpen);
  const [wasMustBeOpen, setWasMustBeOpen] = useState(mustBeOpen);
  // State is set during render, which React allows if a condition ends it: wasMustBeOpen catches
  // up at once, so the next pass skips this block. Only the change to true touches isOpen. A
  // closed week that starts being made goes from false to true and opens; when the making ends,
  // isOpen is still true and the posts stay in view.
  if (mustBeOpen !== wasMustBeOpen) {
    setWasMustBeOpen(mustBeOpen);
    if (mustBeOpen) setOpen(true);
  }

  const isToBeSeen = isAsked || (isFirstLook && posts.length > 0);
  // Runs on mount and when the flag changes, so later renders don't pull the page back while the
  // user scrolls. With "nearest" a section that is already in view does not move.
  useEffect(() => {
    if (isToBeSeen) ref.current?.scrollIntoView({ block: 'nearest' });
  }, [isToBeSeen]);

  // There is no toggle while the section is held open, as pressing it would change isOpen with
  // nothing to see. Without posts this is false, which React draws as nothing.
  const toggle = posts.length > 0 && !mustBeOpen && (
    <Button
      size="sm"
      variant="ghost"
      rightIcon={ChevronDown}
      aria-expanded={isOpen}
      aria-controls={gridId}
      aria-label={`${isOpen ? 'Hide' : 'Show'} the posts from ${title}`}
      data-tour="sundayposts.history-section-toggle"
      onClick={() => setOpen(!isOpen)}
      className={cn(
        'aria-expanded:bg-transparent [&_svg]:transition-transform',
        isOpen && '[&_svg]:rotate-180',
      )}
    >
      {isOpen ? 'Hide' : 'Show'}
    </Button>
  );

  // Picks what stands at the right of the header. The order of the checks is the order of
  // priority: read-only, being made, posts to approve, then a service to make posts from.
  function action() {
    if (readOnly) {
      // The time is read at each render, so an open page offers or drops the button only when
      // something else makes it render again.
      const canReturn = day !== null && posts.some((post) => canBringBack(post, Date.now()));
      return (
        <>
          {canReturn && <BringBackButton day={day} title={title} />}
          {toggle}
        </>
      );
    }
    if (isMaking) return null;
    // Approving comes before making: a week that has both approvable posts and a ready service
    // shows only the approve button.
    if (approvableOf(posts).length > 0) return <ApproveAllButton posts={posts} />;
    // While the new posts are settling the make button is held back, so that the same service is
    // not offered again in between.
    if (!ready || isSettling) return toggle;
    return (
      <Button
        size="sm"
        icon={Sparkles}
        disabled={earlier.makingKey !== null}
        data-tour="sundayposts.history-make-posts"
        onClick={() => void earlier.make(ready)}
      >
        Make posts
      </Button>
    );
  }

  return (
    <section ref={ref} aria-label={title} className="border-t py-4 first-of-type:border-t-0">
      <header className="flex min-h-8 items-center gap-2">
        <div className="min-w-0 flex-1">
          <h3 className="text-small font-semibold">{title}</h3>
          <p className="text-caption text-tertiary">{weekSentence(week)}</p>
        </div>
        {sentence && (
          <p role="status" className="flex items-center gap-2 text-caption text-secondary">
            <Spinner size="xs" label="" />
            {sentence}
          </p>
        )}
        {action()}
        {!readOnly && !isMaking && <WeekMenu week={week} title={title} earlier={earlier} />}
      </header>
      {(posts.length > 0 || reveal) && (
        <Disclosure id={gridId} open={isOpen || mustBeOpen}>
          <div className="pt-3">
            <PostGrid
              label={`Posts from ${title}`}
              posts={posts}
              timeZone={timeZone}
              reveal={reveal}
              readOnly={readOnly}
              onOpen={(postId) => void openPostInEditor(postId)}
            />
          </div>
        </Disclosure>
      )}
    </section>
  );
}
