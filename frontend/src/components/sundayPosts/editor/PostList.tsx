/*
 * Lists posts in the order given by the ids and opens the one that is clicked. The ids come from
 * the parent and the records from the store, so a row changes as soon as its record does. Rows and
 * the button back to all posts go through the same openPostInEditor call, with an id or with null.
 * While the store reports the editor as busy, both are disabled, so the open post cannot be
 * switched from here in the middle of an action.
 */
import { countOf } from '@shared/utils/countOf';
import { ArrowLeft } from 'lucide-react';
import { useLayoutEffect, useRef } from 'react';
import { Button, cn } from '@/components/ui';
import { openPostInEditor } from '@/services/sundayPosts/editor/openPost';
import { canPostOnItsOwn, useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { EDIT_POST_TEXTS as TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { isAttentionTone, postStatusLook, TONE_TEXT_CLASSES } from '@/utils/sundayPosts/wording/postLooks';
import { formatPostDayHour, formatPostDayTime } from '@/utils/sundayPosts/wording/postWording';
import { PostThumbnail } from '../PostThumbnail';

interface PostListRowProps {
  post: SundayPost;
  timeZone: string | null;
  isCurrent: boolean;
  disabled: boolean;
}

/**
 * Draws one post as a button with its time, status and caption. The spoken label replaces the
 * visible text for screen readers, so it carries the time and status itself and leaves the caption
 * out.
 */
function PostListRow({ post, timeZone, isCurrent, disabled }: PostListRowProps) {
  // The wording of the status depends on this as well as on the post, so the row listens to the
  // store for it.
  const goesOutByItself = useSundayPostsStore(canPostOnItsOwn);
  const { word, tone } = postStatusLook(post, goesOutByItself);
  // May be empty, in which case the label is the status word alone, with no stray full stop before
  // it.
  const when = formatPostDayTime(post.dueAt, timeZone);
  // Trimmed so that a caption of spaces counts as empty and gets the placeholder text.
  const caption = post.caption.trim();

  return (
    <button
      type="button"
      data-post-list-id={post.id}
      aria-current={isCurrent || undefined}
      aria-label={`${when ? `${when}. ` : ''}${word}.`}
      disabled={disabled}
      onClick={() => void openPostInEditor(post.id)}
      className="flex w-full items-center gap-2.5 rounded-md p-2 text-left enabled:hover:bg-hover aria-[current]:bg-pressed disabled:opacity-60"
    >
      <span className="grid h-18 w-16 shrink-0 place-items-center">
        <span className="w-14">
          <PostThumbnail post={post} dimmed={post.status === 'skipped'} compact />
        </span>
      </span>
      <span className="min-w-0 flex-1 text-caption">
        <span className="block truncate font-semibold text-primary">
          {formatPostDayHour(post.dueAt, timeZone)}
        </span>
        <span className={cn('block truncate', TONE_TEXT_CLASSES[isAttentionTone(tone) ? tone : 'quiet'])}>
          {word}
        </span>
        <span className="block truncate text-tertiary">{caption || TEXTS.noCaptionYet}</span>
      </span>
    </button>
  );
}

/** The posts around the open one, to step between them. */
export function PostList({ currentId, orderedIds }: { currentId: string; orderedIds: readonly string[] }) {
  // Selects the whole array and does the matching outside the selector. A selector that built a
  // new array on each call would look like a change to the store every time.
  const allPosts = useSundayPostsStore((state) => state.posts);
  const timeZone = useSundayPostsStore((state) => state.settings?.timeZone ?? null);
  const isBusy = useSundayPostsStore((state) => state.editingBusy);
  const listRef = useRef<HTMLDivElement>(null);
  // An id with no record yields an empty array, which flatMap drops. With ids a, b, c and no
  // record for b, the list shows a and c, and the count above it says 2.
  const posts = orderedIds.flatMap((id) => allPosts.find((post) => post.id === id) ?? []);

  // Runs before the browser paints, so the list does not visibly jump. It depends on the current
  // id alone: a change to the posts leaves the scroll position where the user put it.
  useLayoutEffect(() => {
    // The id goes into a selector, so it is escaped; a quote in it would otherwise break the
    // query. If the open post is not in the list, nothing is found and nothing scrolls.
    const row = listRef.current?.querySelector(`[data-post-list-id="${CSS.escape(currentId)}"]`);
    // With "nearest", a row that is already in full view does not move.
    row?.scrollIntoView({ block: 'nearest' });
  }, [currentId]);

  return (
    <nav aria-label={TEXTS.postListLabel} className="flex w-60 shrink-0 flex-col border-r min-[1700px]:w-70">
      <div className="flex h-12 shrink-0 items-center justify-between border-b pr-3 pl-2">
        <Button
          variant="ghost"
          size="sm"
          icon={ArrowLeft}
          data-tour="sundayposts.edit-all-posts"
          disabled={isBusy}
          onClick={() => void openPostInEditor(null)}
        >
          {TEXTS.allPosts}
        </Button>
        {posts.length > 0 && (
          <span className="text-caption text-tertiary">{countOf(posts.length, 'post')}</span>
        )}
      </div>
      <div
        ref={listRef}
        data-tour="sundayposts.edit-post-list"
        className="min-h-0 flex-1 overflow-y-auto p-1.5"
      >
        {posts.map((post) => (
          <PostListRow
            key={post.id}
            post={post}
            timeZone={timeZone}
            isCurrent={post.id === currentId}
            disabled={isBusy}
          />
        ))}
      </div>
    </nav>
  );
}
