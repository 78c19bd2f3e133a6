/*
 * Lists the posts by week for one shelf, and lays the post editor or the week's approval over the
 * list. Which of these is open lives in the posts store, so other code can open them too. While
 * either is up the list beneath is inert, yet stays mounted, and focus goes back into it on
 * closing. The layers are drawn into the dialog's cover element when there is one, and in place
 * otherwise. The same order of posts serves the list, the arrow keys and the editor.
 */
import { Megaphone } from 'lucide-react';
import { Suspense, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import {
  Button,
  EmptyState,
  ErrorState,
  InlineNotice,
  LoadingState,
  loadOnDemand,
  useDialogCover,
  useEscapeLayer,
} from '@/components/ui';
import { LazyEditorBoundary } from '@/components/workspace/LazyEditorBoundary';
import { useEarlierServices } from '@/hooks/sundayPosts/useEarlierServices';
import { usePostsHistory } from '@/hooks/sundayPosts/usePostsHistory';
import { useSocialAccounts } from '@/hooks/sundayPosts/useSocialAccounts';
import { openPostInEditor } from '@/services/sundayPosts/editor/openPost';
import { refreshSundayPosts } from '@/services/sundayPosts/loading/loadSundayPosts';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { isEditableTarget } from '@/utils/keyboard';
import { EDIT_POST_TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';
import type { CalendarDay } from '@/utils/sundayPosts/times/calendarDay';
import type { PostsShelf } from '@/utils/sundayPosts/weeks/postWeeks';
import { WeekApprovalView } from './approval/WeekApprovalView';
import { EarlierServicesDialog } from './services/EarlierServicesDialog';
import { HistoryFooter } from './weeks/HistoryFooter';
import { NeedsYouBanner } from './weeks/NeedsYouBanner';
import { PostsEmptyState } from './weeks/PostsEmptyState';
import { PostsToolbar } from './weeks/PostsToolbar';
import { WeekSection } from './weeks/WeekSection';

/**
 * The editor's code is fetched when a post is first opened, which is why it is drawn inside a
 * Suspense with a loading text.
 */
const PostEditBody = loadOnDemand(async () => (await import('./editor/PostEditBody')).default);

/** The posts' own steps from one to the next, while one is open. */
function useStepKeys(openId: string | null, orderedIds: readonly string[], cover: HTMLElement | null): void {
  // An effect event sees the newest order and cover each time a key is pressed, so the listener
  // need not be replaced whenever the weeks change.
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    const hasModifier = event.ctrlKey || event.metaKey || event.altKey || event.shiftKey;
    const { target } = event;
    // A menu or a question over the post has keys of its own.
    const isOverPost = target instanceof Element && target !== document.body && !cover?.contains(target);
    // Arrows are left alone in text fields, in groups that use them for themselves, and when focus
    // is outside the cover. Focus on the body counts as free, as happens when nothing is focused.
    const isTaken =
      isOverPost ||
      isEditableTarget(target) ||
      (target instanceof Element && target.closest('[data-owns-arrows], [role="group"]'));
    if (!step || hasModifier || isTaken || useSundayPostsStore.getState().editingBusy) return;

    event.preventDefault();
    // With posts a, b and c, the right arrow on a gives index 1 and opens b. On c it gives index
    // 3, which holds nothing, so the ends do not wrap around.
    const next = orderedIds[orderedIds.indexOf(openId ?? '') + step];
    if (next) void openPostInEditor(next);
  });

  useEffect(() => {
    if (!openId) return;
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [openId]);
}

/** The church's posts, week by week, with an open one laid over them. */
export function PostsPanel({ shelf = 'current' }: { shelf?: PostsShelf }) {
  const { settings, loading, loadError, editingPostId, weekApprovalDay } = useSundayPostsStore();
  const cover = useDialogCover();
  const contentRef = useRef<HTMLDivElement>(null);
  const lastOpen = useRef<string | null>(null);
  const wasApproving = useRef(false);
  const timeZone = settings?.timeZone ?? null;
  const isCurrent = shelf === 'current';
  // Switched off while a week is being approved, so the search for earlier services does not run
  // behind that view.
  const earlier = useEarlierServices({ enabled: weekApprovalDay === null });
  const { weeks, hasMore, showOlder } = usePostsHistory(shelf, earlier.services);
  // One flat list over all shown weeks, so stepping goes on from the last post of one week to the
  // first of the next.
  const orderedIds = weeks.flatMap((week) => week.posts.map(({ id }) => id));

  useEffect(() => void refreshSundayPosts(), []);
  useSocialAccounts();
  useStepKeys(editingPostId, orderedIds, cover);
  // Escape closes the open post first. The dialog around it turns off its own Escape for that
  // time.
  useEscapeLayer(editingPostId !== null, () => void openPostInEditor(null), 'dialog');

  useLayoutEffect(() => {
    // Remembers the last open post to find its card again by data-post-id, which PostCard sets on
    // the picture button. Stepping from a to b moves no focus, since a post is still open; closing
    // b then focuses b's card. By the time a layout effect runs, the list is no longer inert and
    // can take focus.
    const closed = lastOpen.current;
    lastOpen.current = editingPostId;
    if (closed && !editingPostId)
      document.querySelector<HTMLElement>(`[data-post-id="${CSS.escape(closed)}"]`)?.focus();
  }, [editingPostId]);

  useLayoutEffect(() => {
    // Acts on the change from approving to not approving, so the first render takes no focus. The
    // ref must be updated after this test, or the change could not be seen.
    if (wasApproving.current && !weekApprovalDay) contentRef.current?.focus({ preventScroll: true });
    wasApproving.current = weekApprovalDay !== null;
  }, [weekApprovalDay]);

  // Weeks that are already there win over everything else, so a failed refresh does not wipe them;
  // the error then appears as a notice above. With no weeks, the error comes before loading, and
  // loading before the empty states.
  function content() {
    if (weeks.length > 0)
      return (
        <>
          {weeks.map((week) => (
            <WeekSection key={week.day} {...{ week, timeZone, earlier }} readOnly={!isCurrent} />
          ))}
          <HistoryFooter
            earlier={isCurrent ? earlier : undefined}
            onShowOlder={hasMore ? showOlder : undefined}
          />
        </>
      );
    if (loadError) return <ErrorState title={loadError} onRetry={refreshSundayPosts} />;
    // Without settings nothing has been loaded yet. A later refresh that finds no posts keeps the
    // empty state instead of flashing a loader.
    if (loading && !settings) return <LoadingState label="Loading your posts." />;
    if (!isCurrent)
      return (
        <EmptyState
          icon={Megaphone}
          title="No past weeks yet."
          description="A week moves here once nothing is left to do."
        />
      );
    return earlier.looking === 'looking' ? (
      <LoadingState label="Looking for earlier services" />
    ) : (
      <PostsEmptyState>
        <HistoryFooter earlier={earlier} />
      </PostsEmptyState>
    );
  }

  // The past shelf has no approval. The key gives each day a fresh view, so nothing held for one
  // week carries over to another.
  const approval = isCurrent && weekApprovalDay && (
    <WeekApprovalView key={weekApprovalDay} day={weekApprovalDay} timeZone={timeZone} />
  );

  // Gives the banner a function that makes the posts of that day's week, or null when the week is
  // not listed or has nothing ready.
  function makingOf(day: CalendarDay) {
    const week = weeks.find((candidate) => candidate.day === day);
    const ready = week?.ready;
    return ready ? () => earlier.make(ready) : null;
  }

  const editor = editingPostId && (
    <div className="absolute inset-0 z-(--z-raised) overflow-hidden rounded-[inherit] bg-surface-1">
      <LazyEditorBoundary open onClose={() => useSundayPostsStore.getState().setEditingPostId(null)}>
        <Suspense fallback={<LoadingState label={EDIT_POST_TEXTS.loadingEditor} />}>
          <PostEditBody postId={editingPostId} place={{ orderedIds }} />
        </Suspense>
      </LazyEditorBoundary>
    </div>
  );

  return (
    <>
      <div
        ref={contentRef}
        tabIndex={-1}
        inert={Boolean(editor || approval)}
        className="flex min-h-full flex-col px-7 py-5 outline-none"
      >
        {isCurrent && <NeedsYouBanner makingOf={makingOf} />}
        {isCurrent && <PostsToolbar />}
        {loadError && weeks.length > 0 && (
          <InlineNotice tone="warning" className="mb-4">
            {loadError}{' '}
            <Button variant="text" size="sm" onClick={() => void refreshSundayPosts()}>
              Try again
            </Button>
          </InlineNotice>
        )}
        {content()}
      </div>
      <EarlierServicesDialog open={earlier.isAsking} onAnswer={earlier.answerAgreement} />
      {approval && (cover ? createPortal(approval, cover) : approval)}
      {editor && (cover ? createPortal(editor, cover) : editor)}
    </>
  );
}
