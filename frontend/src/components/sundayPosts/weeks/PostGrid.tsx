/*
 * Lays out posts as a grid of cards, or the places given by reveal while posts are being made. The
 * look of a place decides what is drawn: a skeleton, a card under a cover, or the bare card. The
 * grid doesn't move a place on by itself: when an animation is over it calls onLeft or onLanded
 * with the key, and shows what reveal gives next.
 */
import { withTimeout } from '@shared/utils/withTimeout';
import { useEffect, useEffectEvent, useRef } from 'react';
import { cn, Skeleton } from '@/components/ui';
import type { MakingReveal } from '@/hooks/sundayPosts/useMakingReveal';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import type { PostPlace } from '@/utils/sundayPosts/weeks/makingReveal';
import { PostCard } from '../PostCard';
import { PlaceProgressBar } from './PlaceProgressBar';
import { RevealCover } from './RevealCover';

const LEAVING_MS = 300;
/**
 * Limits the wait for the fade. It has to stay above LEAVING_MS, or places would be reported gone
 * in the middle of it.
 */
const LEAVING_LIMIT_MS = 1000;
/**
 * Delay between neighbours: the third place, with index 2, rises 120 ms after the first.
 */
const STAGGER_MS = 60;

/** A post that is expected. */
function EmptyPlace({ place, index, reveal }: { place: PostPlace; index: number; reveal: MakingReveal }) {
  const ref = useRef<HTMLDivElement>(null);
  const isLeaving = place.look === 'leaving';
  // As an effect event it sees the latest place and reveal without being a dependency, so a new
  // render doesn't start the fade again.
  const leave = useEffectEvent(async () => {
    const motion = ref.current?.animate(
      { opacity: 0, scale: 0.94 },
      { duration: LEAVING_MS, fill: 'forwards' },
    );
    // A cancelled animation rejects and a missing element has none to wait for. Both count as
    // finished, so onLeft is still called.
    await withTimeout(motion?.finished.catch(() => {}) ?? Promise.resolve(), LEAVING_LIMIT_MS, {
      fallback: undefined,
    });
    reveal.onLeft(place.key);
  });

  useEffect(() => {
    if (isLeaving) void leave();
  }, [isLeaving]);

  return (
    <div
      ref={ref}
      aria-hidden
      style={{ animationDelay: `${index * STAGGER_MS}ms` }}
      className="relative flex flex-col gap-2 overflow-hidden rounded-lg border border-default bg-surface-1 p-2 pb-5 motion-safe:animate-rise-in"
    >
      <Skeleton className="aspect-4/5 rounded-sm" />
      <Skeleton className="mx-1.5 h-3 w-3/4" />
      <Skeleton className="mx-1.5 h-3 w-1/2" />
      {!isLeaving && <PlaceProgressBar progress={reveal.progressOf(place.key)} />}
    </div>
  );
}

interface PostGridProps {
  posts: readonly SundayPost[];
  timeZone: string | null;
  label: string;
  onOpen(postId: string): void;
  /** While the posts are being made. */
  reveal: MakingReveal | null;
  readOnly: boolean;
}

export function PostGrid({ posts, timeZone, label, onOpen, reveal, readOnly }: PostGridProps) {
  // Without a reveal each post becomes a finished place, so both cases share the drawing below.
  const places: readonly PostPlace[] =
    reveal?.places ?? posts.map((post) => ({ key: post.id, post, look: 'card' }));

  // A grid of nothing but placeholders is hidden from screen readers, and so is an empty one,
  // since every() is true for an empty list. Otherwise undefined leaves the attribute out.
  return (
    <section
      aria-label={label}
      aria-hidden={places.every(({ look }) => look === 'skeleton' || look === 'leaving') || undefined}
      className="grid grid-cols-[repeat(auto-fill,minmax(156px,1fr))] gap-3"
    >
      {places.map((place, index) => {
        const { key, post, look } = place;
        // A place without a post counts as empty whatever its look is.
        const isEmpty = !post || look === 'skeleton' || look === 'leaving';
        if (isEmpty) return reveal && <EmptyPlace key={key} {...{ place, index, reveal }} />;
        // The card is already mounted under its cover, and inert keeps it from clicks and focus
        // until the cover is gone.
        const isCovered = look !== 'card';
        return (
          <div key={key} className={cn('relative grid rounded-lg', isCovered && 'overflow-hidden')}>
            <div inert={isCovered} className="grid min-w-0">
              <PostCard post={post} timeZone={timeZone} readOnly={readOnly} onOpen={onOpen} />
            </div>
            {isCovered && reveal && (
              <>
                <RevealCover
                  post={post}
                  isLanding={look === 'landing'}
                  onLanded={() => reveal.onLanded(key)}
                />
                <PlaceProgressBar progress={reveal.progressOf(key)} />
              </>
            )}
          </div>
        );
      })}
    </section>
  );
}
