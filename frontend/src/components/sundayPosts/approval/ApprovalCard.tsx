/*
 * Shows one post of a week that waits for approval: a thumbnail that opens it, a shortened
 * caption, its time and state, and a tick box. The card does not keep the tick itself; the parent
 * passes isTicked in and gets the post's id back through onToggle and onOpen. Only the caption has
 * state, namely whether it is unfolded and whether its text is cut.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { Checkbox, cn } from '@/components/ui';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { postStatusLook, TONE_TEXT_CLASSES } from '@/utils/sundayPosts/wording/postLooks';
import { formatPostDayTime } from '@/utils/sundayPosts/wording/postWording';
import { PostThumbnail } from '../PostThumbnail';

/** Two lines of a caption, and the rest when it is asked for. */
function ExpandableCaption({ caption }: { caption: string }) {
  const textRef = useRef<HTMLParagraphElement>(null);
  const [isOpen, setOpen] = useState(false);
  // Turns false while the caption is unfolded, because nothing is clamped then. The button
  // therefore also looks at isOpen, or "Less" would vanish.
  const [isCut, setCut] = useState(false);

  // Runs again for a new caption, because a blank one has no paragraph to observe and a later one
  // may bring it back.
  useLayoutEffect(() => {
    const text = textRef.current;
    if (!text) return;
    // The text is cut when its full height exceeds the visible one. This is measured at each
    // change of size, as a narrower card can cut a caption that fitted before. One pixel of slack
    // allows for rounding.
    const observer = new ResizeObserver(() => setCut(text.scrollHeight > text.clientHeight + 1));
    observer.observe(text);
    return () => observer.disconnect();
  }, [caption]);

  // Stands below the hooks, which React needs to run in the same order on each render.
  if (!caption.trim()) return null;
  return (
    <div className="text-caption text-secondary">
      <p
        ref={textRef}
        className={cn('own-direction whitespace-pre-wrap break-words', !isOpen && 'line-clamp-2')}
      >
        {caption}
      </p>
      {(isCut || isOpen) && (
        <button type="button" onClick={() => setOpen(!isOpen)} className="font-medium text-accent-text">
          {isOpen ? 'Less' : 'More'}
        </button>
      )}
    </div>
  );
}

interface ApprovalCardProps {
  post: SundayPost;
  timeZone: string | null;
  isTicked: boolean;
  disabled: boolean;
  onToggle(postId: string): void;
  onOpen(postId: string): void;
}

export function ApprovalCard({ post, timeZone, isTicked, disabled, onToggle, onOpen }: ApprovalCardProps) {
  const when = formatPostDayTime(post.dueAt, timeZone);
  const { word, tone } = postStatusLook(post, false);
  // A post without a picture cannot be approved here: it has no tick box, and its thumbnail is not
  // dimmed.
  const canTick = post.pictureUrl !== null;

  return (
    <li
      aria-label={when ? `Post for ${when}` : 'Post'}
      className="flex min-w-0 flex-col gap-2 rounded-lg border border-default bg-surface-2 p-2.5"
    >
      <button
        type="button"
        data-approval-post-id={post.id}
        aria-label={when ? `Open the post for ${when}` : 'Open the post'}
        disabled={disabled}
        onClick={() => onOpen(post.id)}
        className="rounded-sm"
      >
        <PostThumbnail post={post} dimmed={canTick && !isTicked} />
      </button>
      <ExpandableCaption caption={post.caption} />
      <div className="mt-auto flex items-center gap-2">
        <div className="min-w-0 flex-1 text-caption">
          <p className="truncate font-medium">{when}</p>
          <p className={TONE_TEXT_CLASSES[tone]}>{word}</p>
        </div>
        {canTick && (
          <Checkbox
            aria-label={when ? `Approve the post for ${when}` : 'Approve the post'}
            checked={isTicked}
            disabled={disabled}
            onChange={() => onToggle(post.id)}
          />
        )}
      </div>
    </li>
  );
}
