import { Megaphone } from 'lucide-react';
import { lazy, Suspense, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import {
  Button,
  EmptyState,
  ErrorState,
  LoadingState,
  useDialogCover,
  useEscapeLayer,
} from '@/components/ui';
import { useEarlierServices } from '@/hooks/sundayPosts/useEarlierServices';
import { useServiceTimes } from '@/hooks/sundayPosts/useServiceTimes';
import { useSocialAccounts } from '@/hooks/sundayPosts/useSocialAccounts';
import { openPostInEditor } from '@/services/sundayPosts/editor/openPost';
import { refreshSundayPosts } from '@/services/sundayPosts/loadSundayPosts';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { isEditableTarget } from '@/utils/keyboard';
import type { CalendarDay } from '@/utils/sundayPosts/calendarDay';
import { EDIT_POST_TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';
import { isFinishedWeek, postWeeksOf } from '@/utils/sundayPosts/postWeeks';
import { serviceListText } from '@/utils/sundayPosts/postWording';
import { serviceTimesInUse } from '@/utils/sundayPosts/serviceTimes';
import { WeekApprovalView } from './approval/WeekApprovalView';
import { NeedsYouBanner } from './NeedsYouBanner';
import { PostsToolbar } from './PostsToolbar';
import { EarlierServicesDialog } from './services/EarlierServicesDialog';
import { WeekSection } from './WeekSection';

const PostEditBody = lazy(() => import('./editor/PostEditBody'));

/** The posts' own steps from one to the next, while one is open. */
function useStepKeys(openId: string | null, orderedIds: readonly string[]): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    const hasModifier = event.ctrlKey || event.metaKey || event.altKey || event.shiftKey;
    const { target } = event;
    const isTaken =
      isEditableTarget(target) ||
      (target instanceof Element && target.closest('[data-owns-arrows], [role="group"]'));
    if (!step || hasModifier || isTaken || useSundayPostsStore.getState().editingBusy) return;

    event.preventDefault();
    const next = orderedIds[orderedIds.indexOf(openId ?? '') + step];
    if (next) void openPostInEditor(next);
  });

  useEffect(() => {
    if (!openId) return;
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [openId]);
}

function NoPostsYet() {
  const { services } = useServiceTimes();
  const { socialAccounts, setSection } = useSundayPostsStore();

  return (
    <EmptyState
      icon={Megaphone}
      title="No posts yet"
      description={`A week of posts is made after your next service. Your services: ${serviceListText(serviceTimesInUse(services))}.`}
      action={
        <div className="flex gap-2">
          {socialAccounts?.length === 0 && (
            <Button data-tour="sundayposts.empty-connect" onClick={() => setSection('accounts')}>
              Connect Facebook and Instagram
            </Button>
          )}
          <Button
            variant="secondary"
            data-tour="sundayposts.empty-services"
            onClick={() => setSection('options')}
          >
            Change your services
          </Button>
        </div>
      }
    />
  );
}

/** The church's posts, week by week, with an open one laid over them. */
export function PostsPanel({ shelf = 'current' }: { shelf?: 'current' | 'past' }) {
  const { posts, settings, loading, loadError, making, editingPostId, weekApprovalDay } =
    useSundayPostsStore();
  const cover = useDialogCover();
  const lastOpen = useRef<string | null>(null);
  const timeZone = settings?.timeZone ?? null;
  const isCurrent = shelf === 'current';
  const earlier = useEarlierServices({ enabled: isCurrent && weekApprovalDay === null });
  const weeks = postWeeksOf(posts, isCurrent ? earlier.services : [], Object.keys(making)).filter(
    (week, index) => (index > 0 && isFinishedWeek(week, Date.now())) !== isCurrent,
  );
  const orderedIds = weeks.flatMap((week) => week.posts.map(({ id }) => id));

  useEffect(() => void refreshSundayPosts(), []);
  useSocialAccounts();
  useStepKeys(editingPostId, orderedIds);
  useEscapeLayer(editingPostId !== null, () => void openPostInEditor(null), 'dialog');

  useLayoutEffect(() => {
    const closed = lastOpen.current;
    lastOpen.current = editingPostId;
    if (closed && !editingPostId)
      document.querySelector<HTMLElement>(`[data-post-id="${CSS.escape(closed)}"]`)?.focus();
  }, [editingPostId]);

  function content() {
    if (weeks.length > 0) {
      return weeks.map((week) => (
        <WeekSection
          key={week.day}
          week={week}
          timeZone={timeZone}
          earlier={isCurrent ? earlier : undefined}
        />
      ));
    }
    if (loadError) return <ErrorState title={loadError} onRetry={refreshSundayPosts} />;
    if (loading) return <LoadingState label="Loading your posts" />;
    return shelf === 'past' ? (
      <EmptyState
        icon={Megaphone}
        title="No past weeks yet"
        description="A week moves here once nothing is left to do."
      />
    ) : (
      <NoPostsYet />
    );
  }

  const approval = isCurrent && weekApprovalDay && (
    <WeekApprovalView key={weekApprovalDay} day={weekApprovalDay} timeZone={timeZone} />
  );

  function makingOf(day: CalendarDay) {
    const week = weeks.find((candidate) => candidate.day === day);
    const source = week?.posts.length === 0 ? week.source : null;
    return source && (() => earlier.make(source));
  }

  const editor = editingPostId && (
    <div className="absolute inset-0 z-(--z-raised) overflow-hidden rounded-[inherit] bg-surface-1">
      <Suspense fallback={<LoadingState label={EDIT_POST_TEXTS.loadingEditor} />}>
        <PostEditBody postId={editingPostId} place={{ orderedIds }} />
      </Suspense>
    </div>
  );

  return (
    <>
      <div inert={Boolean(editor || approval)} className="flex min-h-full flex-col px-7 py-5">
        {isCurrent && <NeedsYouBanner makingOf={makingOf} />}
        {isCurrent && <PostsToolbar />}
        {content()}
        {isCurrent && earlier.looking !== 'done' && (
          <p role="status" className="flex items-center gap-2 text-caption text-tertiary">
            {earlier.looking === 'looking' ? (
              'Looking for earlier services'
            ) : (
              <>
                Couldn't look for earlier services.
                <Button size="sm" variant="ghost" onClick={() => void earlier.look()}>
                  Try again
                </Button>
              </>
            )}
          </p>
        )}
      </div>
      <EarlierServicesDialog open={earlier.isAsking} onAnswer={earlier.answerAgreement} />
      {approval && (cover ? createPortal(approval, cover) : approval)}
      {editor && (cover ? createPortal(editor, cover) : editor)}
    </>
  );
}
